interface Point {
  x: number
  y: number
}
interface Box {
  left: number
  top: number
  right: number
  bottom: number
}

/** From the picture as stored to the picture as displayed, by its EXIF orientation code. Edges run from 0 to 1. */
export function turnPoint<P extends Point>(point: P, rotation: number): P {
  const { x, y } = point
  if (rotation === 3) return { ...point, x: 1 - x, y: 1 - y }
  if (rotation === 6) return { ...point, x: 1 - y, y: x }
  if (rotation === 8) return { ...point, x: y, y: 1 - x }
  return point
}

export function turnBox({ left, top, right, bottom }: Box, rotation: number): Box {
  const a = turnPoint({ x: left, y: top }, rotation)
  const b = turnPoint({ x: right, y: bottom }, rotation)
  return {
    left: Math.min(a.x, b.x),
    top: Math.min(a.y, b.y),
    right: Math.max(a.x, b.x),
    bottom: Math.max(a.y, b.y),
  }
}
