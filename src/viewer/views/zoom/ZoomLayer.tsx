import { useSelector } from 'react-redux'
import { selectActiveImageId, selectZoomActive } from '../../../images/select.ts'
import { hasClosedMenu } from '../../../ui/keys/press.ts'
import { selectIsZenModeOpen } from '../../../ui/modal/state.ts'
import { clickedPoint } from '../../model/clickedPoint.ts'
import { selectActiveImageRotation, selectIsResizing } from '../../select.ts'
import { zoomToPoint } from '../../zoom.ts'
import { selectMainImageFitRect } from '../../zoomView.ts'
import { FaceOverlayLayer } from './FaceOverlayLayer.tsx'
import { ZoomedViewport } from './ZoomedViewport.tsx'

/** Lies over the large picture, and lets the mouse zoom it and move it. */
export function ZoomLayer() {
  return useSelector(selectZoomActive) ? <ZoomedViewport /> : <MainImageClickOverlay />
}

/** The zoom layer of the panel. It is left out in full screen, which hides the panel and has its own. */
export const PanelZoomLayer = () => !useSelector(selectIsZenModeOpen) && <ZoomLayer />

function MainImageClickOverlay() {
  const rect = useSelector(selectMainImageFitRect)
  const isResizing = useSelector(selectIsResizing)
  const imageId = useSelector(selectActiveImageId)
  const rotation = useSelector(selectActiveImageRotation)
  if (!rect) return null
  const { x: left, y: top, width, height } = rect
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: keys zoom too
    // biome-ignore lint/a11y/useKeyWithClickEvents: keys zoom too
    <div
      data-testid="main-image-overlay"
      data-current-image={imageId}
      data-current-image-rotation={rotation}
      className="absolute"
      style={{ left, top, width, height, cursor: isResizing ? 'col-resize' : 'zoom-in' }}
      onClick={event => {
        event.stopPropagation()
        if (!hasClosedMenu(event)) zoomToPoint(clickedPoint(event))
      }}
    >
      <FaceOverlayLayer />
    </div>
  )
}
