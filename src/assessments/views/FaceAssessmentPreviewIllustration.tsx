/*
 * Places a live marker under each sample face, so the picture follows the preferences in the
 * store.
 */
import { sampleFaces } from '../model/sampleFaces.ts'
import picture from './assessment-settings-mock.svg'
import { FaceAssessmentMarker } from './FaceAssessmentMarker.tsx'

/** Shows the effect of the assessment preferences on a sample photograph. */
export function FaceAssessmentPreviewIllustration({ width }: { width: number }) {
  // The picture has a fixed shape: a width of 550 gives a height of 1000. Face positions are
  // shares of these two sizes.
  const height = width / 0.55
  return (
    <div className="relative" style={{ width, height }}>
      <img src={picture} alt="" className="size-full object-cover" />
      {sampleFaces.map(face => (
        <div
          key={face.id}
          className="absolute size-0"
          style={{ left: (face.x + face.width / 2) * width, top: (face.y + face.height) * height }}
        >
          <FaceAssessmentMarker face={face} faceWidth={face.width * width} isTooltipLeft={face.id === '3'} />
        </div>
      ))}
    </div>
  )
}
