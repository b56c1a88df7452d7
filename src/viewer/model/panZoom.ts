import type { Size } from '../../core/geometry.ts'
import type { PanAndZoom, Point } from '../../images/viewer.ts'

export interface ZoomBounds {
  min: number
  max: number
}

/** Returns where the content begins in its container. On an axis that it does not fill, it is centred. */
export function contentOffset(position: Point, container: Size, content: Size): Point {
  const along = (at: number, room: number, length: number) =>
    length > room ? -at * (length - room) : (room - length) / 2
  return {
    x: along(position.x, container.width, content.width),
    y: along(position.y, container.height, content.height),
  }
}

/**
 * Returns the position, from 0 to 1, at which `offset` pixels of the content are hidden before the container. With
 * `centre`, `offset` is the point of the content that lies in the middle. `content` is its size at `fromZoom`, while
 * `offset` is given at `toZoom`. The position is 0.5 on an axis on which nothing is hidden.
 */
export function panPixelsToRelative(
  offset: Point,
  content: Size,
  container: Size,
  centre = false,
  fromZoom = 1,
  toZoom = 1,
): Point {
  const along = (hidden: number, length: number, room: number) => {
    const overflow = (length / fromZoom) * toZoom - room
    return overflow > 0 ? clamp((centre ? hidden - room / 2 : hidden) / overflow, 0, 1) : 0.5
  }
  return {
    x: along(offset.x, content.width, container.width),
    y: along(offset.y, content.height, container.height),
  }
}

/** Returns the position after the view has moved by `delta` pixels. The content moves the other way. */
export function panBy(position: Point, delta: Point, container: Size, content: Size): Point {
  const offset = contentOffset(position, container, content)
  return panPixelsToRelative({ x: delta.x - offset.x, y: delta.y - offset.y }, content, container)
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
    position: panPixelsToRelative(
      { x: (pointer.x - offset.x) * scale - pointer.x, y: (pointer.y - offset.y) * scale - pointer.y },
      content,
      container,
      false,
      zoom,
      next,
    ),
  }
}

const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value))
