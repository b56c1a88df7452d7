import type { Size } from '../../core/geometry.ts'
import type { PanAndZoom, Point } from '../../images/viewer.ts'

export interface ZoomBounds {
  min: number
  max: number
}

/** Where the content begins in its container. What does not fill an axis stands in its middle. */
export function contentOffset(position: Point, container: Size, content: Size): Point {
  const along = (at: number, room: number, length: number) =>
    length > room ? -at * (length - room) : (room - length) / 2
  return {
    x: along(position.x, container.width, content.width),
    y: along(position.y, container.height, content.height),
  }
}

/** The position after the content has been moved by so many pixels, the other way. */
export function panBy(position: Point, delta: Point, container: Size, content: Size): Point {
  return {
    x: fraction(position.x * (content.width - container.width) + delta.x, content.width - container.width),
    y: fraction(position.y * (content.height - container.height) + delta.y, content.height - container.height),
  }
}

/** Zooms by a turn of the wheel. The point under the pointer stays under it. */
export function zoomAt(
  { position, zoom }: PanAndZoom,
  pointer: Point,
  deltaY: number,
  container: Size,
  content: Size,
  { min, max }: ZoomBounds,
): PanAndZoom {
  const next = clamp(zoom - 0.01 * deltaY, min, max)
  const scale = next / zoom
  const offset = contentOffset(position, container, content)
  return {
    zoom: next,
    position: {
      x: fraction((pointer.x - offset.x) * scale - pointer.x, content.width * scale - container.width),
      y: fraction((pointer.y - offset.y) * scale - pointer.y, content.height * scale - container.height),
    },
  }
}

/** The middle, where nothing is hidden. */
const fraction = (hidden: number, overflow: number) => (overflow > 0 ? clamp(hidden / overflow, 0, 1) : 0.5)
const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value))
