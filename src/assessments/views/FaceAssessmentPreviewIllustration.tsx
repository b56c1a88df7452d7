import picture from '../../ui/pictures/assessment-settings-mock.svg'
import { sampleFaces } from '../model/sampleFaces.ts'
import { FaceAssessmentMarker } from './FaceAssessmentMarker.tsx'

/** Shows on a photograph what the preferences of the assessments do. */
export function FaceAssessmentPreviewIllustration({ width }: { width: number }) {
  const height = width / 0.55
  return (
    <div className="relative" style={{ width, height }}>
      <img src={picture} alt="" className="size-full object-cover" />
      {sampleFaces.map(({ id, box, ...face }) => (
        <div
          key={id}
          className="absolute flex h-0 justify-center"
          style={{ left: box.x * width, width: box.width * width, top: (box.y + box.height) * height }}
        >
          <FaceAssessmentMarker
            face={{ id, box, ...face }}
            faceWidth={box.width * width}
            forceTooltipLeft={id === '3'}
          />
        </div>
      ))}
    </div>
  )
}
