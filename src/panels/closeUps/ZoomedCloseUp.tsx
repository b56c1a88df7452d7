/*
 * Fills the panel with a movable copy of the photograph, with the assessments of its faces
 * attached to it. The photograph and the small navigator share closeUpsView, so they both follow
 * the same position. The navigator appears only while the pointer is over the panel or the
 * navigator is in use.
 */
import { useRef, useState } from 'react'
import { useSelector } from 'react-redux'
import { FaceAssessmentMarker } from '../../assessments/views/FaceAssessmentMarker.tsx'
import type { Asset } from '../../images/model/image.ts'
import { useStyledImage } from '../../styles/useStyledImage.ts'
import { hasClosedMenu } from '../../ui/keys/press.ts'
import { useElementSize } from '../../ui/lists/useElementSize.ts'
import { setCloseUpsPanelMode } from '../../viewer/panels.ts'
import { MovablePhotograph } from '../../viewer/views/moving/MovablePhotograph.tsx'
import { MovedNavigator } from '../../viewer/views/moving/MovedNavigator.tsx'
import { selectActiveImageFacesInCrop } from '../../viewer/zoomView.ts'
import { closeUpsView } from './zoomed.ts'

/**
 * The photograph and the navigator must have the same limits, so both get this one object.
 */
const bounds = { min: 0.25, max: 4 }

/** Shows the photograph itself magnified, while the large picture shows it whole. A click returns to the close-ups. */
export function ZoomedCloseUp({ image }: { image: Asset }) {
  const picture = useStyledImage(image)
  const panel = useRef<HTMLDivElement>(null)
  const room = useElementSize(panel)
  const [isOver, setOver] = useState(false)
  // This keeps the navigator in place when a drag that began in it leaves the panel. With isOver
  // alone it would vanish during the drag.
  const [isPressed, setPressed] = useState(false)
  // The faces may be missing, and those in the background get no marker. A marker hangs from the
  // middle of the lower edge of its face: with x 0.4, y 0.2, width 0.1 and height 0.15 it is at
  // 45% from the left and 35% from the top.
  const faces = useSelector(selectActiveImageFacesInCrop)
  return (
    <div
      ref={panel}
      data-testid="zoomed-close-up"
      className="absolute inset-0"
      onPointerEnter={() => setOver(true)}
      onPointerLeave={() => setOver(false)}
    >
      <MovablePhotograph
        image={picture}
        view={closeUpsView}
        bounds={bounds}
        onClick={() => hasClosedMenu() || setCloseUpsPanelMode('elements', 'image_click')}
      >
        {faces
          ?.filter(({ isBackground }) => !isBackground)
          .map(face => (
            <div
              key={face.id}
              className="absolute size-0"
              style={{ left: `${100 * (face.x + face.width / 2)}%`, top: `${100 * (face.y + face.height)}%` }}
            >
              <FaceAssessmentMarker face={face} faceWidth={220} isCloseUpsPanel />
            </div>
          ))}
      </MovablePhotograph>
      {(isOver || isPressed) && (
        <MovedNavigator image={image} view={closeUpsView} room={room} bounds={bounds} onActive={setPressed} />
      )}
    </div>
  )
}
