import type { Box } from './types.ts'

/** Turns a point (0..1) of the stored picture into one of the displayed picture. The codes 6 and 8 undo each other. */
export function turnPoint<Point extends { x: number; y: number }>(point: Point, rotation: number): Point {
  const { x, y } = point
  if (rotation === 3) return { ...point, x: 1 - x, y: 1 - y }
  if (rotation === 6) return { ...point, x: 1 - y, y: x }
  if (rotation === 8) return { ...point, x: y, y: 1 - x }
  return point
}

export function turnBox<Area extends Box>(box: Area, rotation: number): Area {
  const one = turnPoint({ x: box.left, y: box.top }, rotation)
  const other = turnPoint({ x: box.right, y: box.bottom }, rotation)
  return {
    ...box,
    left: Math.min(one.x, other.x),
    top: Math.min(one.y, other.y),
    right: Math.max(one.x, other.x),
    bottom: Math.max(one.y, other.y),
  }
}

export const turnBack = (rotation: number) => (rotation === 6 ? 8 : rotation === 8 ? 6 : rotation)
