import type { Point } from '../../core/geometry.ts'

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
