/*
 * Draws a heat spot and an "H" marker over the photograph at its hot point. The point is converted
 * to fractions of the displayed picture, then scaled to the rectangle that the picture fills at
 * the moment, fitted or zoomed. Debug settings decide which marks appear.
 */
import { useSelector } from 'react-redux'
import type { Point } from '../../core/geometry.ts'
import { getRotatedHotPoint } from '../../images/model/rotation.ts'
import { selectActiveImage, selectZoomActive } from '../../images/select.ts'
import { withoutMargin } from '../../viewer/model/zoom.ts'
import { selectLoadedAsset } from '../../viewer/select.ts'
import { selectMainImageFitRect, selectZoomPanPosition } from '../../viewer/zoomView.ts'
import { inDisplayFrame } from './imageInfo/hotPoint.ts'
import { useDebugPanels } from './panels.ts'

/**
 * Diameters of the heat spot and the marker in CSS pixels; they don't grow with the zoom.
 */
const SPOT = 120
const MARKER = 20

/** Marks the point that the engine expects people to look at first, whatever the crop, rotation and zoom. */
export function HotPointMarks() {
  const { showHotPoints, showHotPointHeat, pointedAt } = useDebugPanels()
  const image = useSelector(selectActiveImage)
  const loaded = useSelector(selectLoadedAsset)
  const fitted = useSelector(selectMainImageFitRect)
  const pan = useSelector(selectZoomPanPosition)
  const isZoomed = useSelector(selectZoomActive)
  // When zoomed, the pan rectangle replaces the fitted one, and nothing is drawn until it is
  // known.
  const rect = isZoomed ? pan && withoutMargin(pan) : fitted
  // The loaded asset can still belong to another photograph, whose stored size would put the marks
  // in the wrong place.
  if (!image || !rect || loaded?.imageId !== image.id) return null
  const own = getRotatedHotPoint(image)
  // Centres a square on the point. With a rectangle at x 100 that is 800 wide, a point at 0.5 and
  // a size of 120, left is 100 + 400 - 60 = 440.
  const placed = (point: Point | null | undefined | false, size: number) => {
    if (!point) return undefined
    const { x, y } = inDisplayFrame(point, image, loaded.storedSize)
    return {
      left: rect.x + x * rect.width - size / 2,
      top: rect.y + y * rect.height - size / 2,
      width: size,
      height: size,
    }
  }
  // A point being pointed at wins over the image's own and is shown even when the heat setting is
  // off.
  const spot = placed(pointedAt ?? (showHotPointHeat && own), SPOT)
  const marker = placed(showHotPoints && own, MARKER)
  return (
    <div className="pointer-events-none absolute inset-1 overflow-hidden">
      {spot && (
        <span
          data-testid="hot-point-heat"
          className="absolute rounded-full opacity-90"
          style={{
            ...spot,
            background: 'radial-gradient(closest-side, red, #ffbf0099 45%, #ffff0055 70%, transparent)',
          }}
        />
      )}
      {marker && (
        <span
          data-testid="hot-point-marker"
          className="absolute flex items-center justify-center rounded-full border-[1.5px] border-white bg-red-600/95 font-bold text-11 text-white outline outline-black/60"
          style={marker}
        >
          H
        </span>
      )}
    </div>
  )
}
