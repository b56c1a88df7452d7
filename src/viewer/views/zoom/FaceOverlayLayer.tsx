import { useEffect, useRef } from 'react'
import { useSelector } from 'react-redux'
import { track } from '../../../analytics/events/track.ts'
import { selectKeySubjectFace } from '../../../assessments/faces.ts'
import type { Face } from '../../../assessments/model/faces.ts'
import { FaceAssessmentMarker } from '../../../assessments/views/FaceAssessmentMarker.tsx'
import { FaceFrame } from '../../../assessments/views/FaceFrame.tsx'
import type { RootState } from '../../../core/store.ts'
import { usePrompt } from '../../../guidance/usePrompt.ts'
import { PromptBubble } from '../../../guidance/views/PromptBubble.tsx'
import type { PopoverOrientation } from '../../../ui/popovers/placement.ts'
import { zoomToFace } from '../../zoom.ts'
import { selectActiveImageFacesInCrop, selectAreFaceMarksShown, selectMainImageDisplaySize } from '../../zoomView.ts'

/** Marks the faces in the photograph. */
export function FaceOverlayLayer() {
  const faces = useSelector(selectActiveImageFacesInCrop)
  return faces?.map((face, at) =>
    face.isBackground ? (
      <BackgroundFace key={face.id} face={face} number={at + 1} />
    ) : (
      <FaceFrame key={face.id} face={face} number={at + 1} onZoom={() => zoomToFace(face.id)}>
        <FaceMark face={face} />
      </FaceFrame>
    ),
  )
}

/** From this position on, at the right of a wide photograph, the tooltip of a face would leave the picture. */
const RIGHT_END = 0.85

/**
 * Shows what is known of the eyes and the focus of a face. The preferences can hide this while the photograph is
 * zoomed.
 */
function FaceMark({ face }: { face: Face }) {
  const isShown = useSelector(selectAreFaceMarksShown)
  const size = useSelector(selectMainImageDisplaySize)
  const isSubject = useSelector((state: RootState) => selectKeySubjectFace(state)?.id === face.id)
  if (!isShown || !size) return null
  return (
    <>
      <FaceAssessmentMarker
        face={face}
        faceWidth={face.width * size.width}
        isTooltipLeft={size.width > size.height && face.x + face.width / 2 > RIGHT_END}
        onPointerEnter={() => track('assessment_indicator_details', { face_id: face.id, trigger: 'cursor_hover' })}
      />
      {isSubject && (
        <PromptBubble promptType="assessments" orientation={sideOfMark(face)} alignment="center" offset={44} />
      )}
    </>
  )
}

/** Returns the side of a face where its explanation goes. Below a low face, it would cover the stars. */
function sideOfMark({ x, y, width, height }: Face): PopoverOrientation {
  if (y + height < 0.7) return 'below'
  return x + width / 2 < 0.5 ? 'right' : 'left'
}

const REST_MS = 200

/** Marks a face in the background. When the pointer rests on it, a prompt explains once why it is not assessed. */
function BackgroundFace({ face, number }: { face: Face; number: number }) {
  const { requestPromptWithData, hidePrompt, hoveredFaceId } = usePrompt()
  const resting = useRef<ReturnType<typeof setTimeout>>(undefined)
  const isExplained = hoveredFaceId === face.id
  useEffect(() => () => clearTimeout(resting.current), [])
  useEffect(() => {
    if (isExplained) return () => hidePrompt('background-faces', 'user-other-action')
  }, [isExplained, hidePrompt])
  return (
    <FaceFrame
      face={face}
      number={number}
      onZoom={() => zoomToFace(face.id)}
      onPointerEnter={() => {
        clearTimeout(resting.current)
        const explain = () =>
          requestPromptWithData({ type: 'background-faces', hoveredFaceId: face.id }, { ignoreCooldown: true })
        resting.current = setTimeout(explain, REST_MS)
      }}
      onPointerLeave={() => clearTimeout(resting.current)}
    >
      {isExplained && (
        <PromptBubble
          promptType="background-faces"
          orientation={face.x < 0.1 ? 'right' : face.x > 0.9 ? 'left' : 'below'}
          alignment="center"
          offset={30}
        />
      )}
    </FaceFrame>
  )
}
