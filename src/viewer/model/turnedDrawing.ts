import type { Point, Rect } from '../../core/geometry.ts'
import { isQuarterTurn } from '../../images/model/crop.ts'
import type { Rotation } from '../../images/model/image.ts'
import { rotatePoint } from '../../images/model/rotation.ts'

// Pictures that are drawn as they are stored, and turned by the page.

/** Brings a drawing that is turned about its upper left corner back into its place: by how much of its own size. */
export const rotationTranslateOffsets: Record<Rotation, string> = {
  0: '0, 0',
  90: '0, -100%',
  180: '-100%, -100%',
  270: '-100%, 0',
}

/** Lets a drawing fill its box again after it has been turned about the middle of that box. */
export function rotatedBitmapScale(
  rotation: number,
  width: number,
  height: number,
): { scaleX: number; scaleY: number } {
  return isQuarterTurn(rotation) ? { scaleX: height / width, scaleY: width / height } : { scaleX: 1, scaleY: 1 }
}

interface Click {
  clientX: number
  clientY: number
  currentTarget: Pick<Element, 'getBoundingClientRect'>
}

/** In fractions of what was clicked on. */
export function clickedPoint({ clientX, clientY, currentTarget }: Click): Point {
  const { left, top, width, height } = currentTarget.getBoundingClientRect()
  return { x: width ? (clientX - left) / width : 0.5, y: height ? (clientY - top) / height : 0.5 }
}

/** Where a click on a drawn part of a photograph falls in the photograph. `source`: that part, in the picture as stored. */
export function clickPointToImagePoint(click: Click, source: Rect, rotation: number): Point {
  const { x, y } = rotatePoint(clickedPoint(click), -rotation)
  return rotatePoint({ x: source.x + x * source.width, y: source.y + y * source.height }, rotation)
}
