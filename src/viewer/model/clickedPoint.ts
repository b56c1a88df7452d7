import type { Point } from '../../core/geometry.ts'

interface Click {
  clientX: number
  clientY: number
  currentTarget: Pick<Element, 'getBoundingClientRect'>
}

/** Returns the clicked point in fractions of the element. */
export function clickedPoint({ clientX, clientY, currentTarget }: Click): Point {
  const { left, top, width, height } = currentTarget.getBoundingClientRect()
  return { x: width ? (clientX - left) / width : 0.5, y: height ? (clientY - top) / height : 0.5 }
}
