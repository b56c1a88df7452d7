/*
 * Draws no photograph itself: it lays a pointer surface over the panel and places the face overlay
 * where the zoomed photograph lies. The pan position from the store sets the offset and size of
 * that overlay, while useZoomPan turns presses and the wheel on the surface into new positions,
 * which come back here through the store.
 */
import { useState } from 'react'
import { useSelector } from 'react-redux'
import { selectActiveImage } from '../../../images/select.ts'
import { withoutMargin } from '../../model/zoom.ts'
import { selectZoomPanPosition } from '../../zoomView.ts'
import { FaceOverlayLayer } from './FaceOverlayLayer.tsx'
import { MainPanelNavigator } from './MainPanelNavigator.tsx'
import { PanZoomContent } from './PanZoomContent.tsx'
import { useHighResPreviewToast } from './useHighResPreviewToast.ts'
import { useZoomPan } from './useZoomPan.ts'

/** Handles the mouse while the photograph is zoomed. The stage draws the photograph. */
export function ZoomedViewport() {
  // Held in state and not in a ref, so that setting the element renders again and useZoomPan can
  // attach its wheel listener to it.
  const [viewport, setViewport] = useState<HTMLElement | null>(null)
  const { isDragging, start } = useZoomPan(viewport)
  useHighResPreviewToast()
  const image = useSelector(selectActiveImage)
  const pan = useSelector(selectZoomPanPosition)
  // The hooks above must run on each render, so this exit comes after them.
  if (!pan || !image) return null
  const { x, y, width, height } = withoutMargin(pan)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: keys zoom out too
    // biome-ignore lint/a11y/useKeyWithClickEvents: keys zoom out too
    <div
      ref={setViewport}
      data-testid="main-panel-zoomed-viewport"
      className="absolute inset-0 touch-none overflow-hidden"
      onPointerDown={start}
      onClick={event => event.stopPropagation()}
    >
      <PanZoomContent x={x} y={y} isDragging={isDragging}>
        <div data-testid="zoomed-image" className="pointer-events-none" style={{ width, height }}>
          <FaceOverlayLayer />
        </div>
      </PanZoomContent>
      <MainPanelNavigator image={image} pan={pan} />
    </div>
  )
}
