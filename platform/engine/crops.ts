import type { Crop } from './contract.ts'

export interface Size {
  width: number
  height: number
}

const ROUNDING = 0.001
/** The embedded picture of a RAW file can have a few pixels less than the sensor. */
const SHAPES_DIFFER = 0.005

export function isCrop(crop: unknown): crop is Crop {
  if (typeof crop !== 'object' || !crop) return false
  const { left, top, right, bottom, angle } = crop as Crop
  const isInside = [left, top, right, bottom].every(edge => edge >= -ROUNDING && edge <= 1 + ROUNDING)
  // In a levelled crop, the edges describe turned corners, which can be in any order.
  return isInside && Number.isFinite(angle) && (angle !== 0 || (left < right && top < bottom))
}

/**
 * Whether the crop lies inside the photograph. A levelled crop is stored as two opposite corners. In a photograph of
 * another shape, the other two can lie outside.
 */
export function fits(crop: Crop, size: Size): boolean {
  if (!crop.angle) return true
  const own = ownSize(crop, size)
  const cornerOf = cornersOf(crop, size)
  const others = [cornerOf({ x: 1, y: 0 }), cornerOf({ x: 0, y: 1 })]
  const isIn = (at: number) => at >= -SHAPES_DIFFER && at <= 1 + SHAPES_DIFFER
  return own.width > 0 && own.height > 0 && others.every(({ x, y }) => isIn(x) && isIn(y))
}

/** Returns a function that converts a corner of the crop to a point of the photograph. Both count from 0 to 1. */
export function cornersOf(crop: Crop, size: Size): (corner: { x: number; y: number }) => { x: number; y: number } {
  const { sin, cos, width, height } = ownSize(crop, size)
  return ({ x, y }) => ({
    x: crop.left + (x * width * cos - y * height * sin) / size.width,
    y: crop.top + (x * width * sin + y * height * cos) / size.height,
  })
}

function ownSize({ left, top, right, bottom, angle }: Crop, { width, height }: Size) {
  const turn = (angle * Math.PI) / 180
  const [sin, cos] = [Math.sin(turn), Math.cos(turn)]
  const [across, down] = [(right - left) * width, (bottom - top) * height]
  return { sin, cos, width: across * cos + down * sin, height: down * cos - across * sin }
}
