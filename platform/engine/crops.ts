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
  // Of a levelled crop these are turned corners, which can lie either way.
  return isInside && Number.isFinite(angle) && (angle !== 0 || (left < right && top < bottom))
}

/**
 * A levelled crop is told by two opposite corners. What lies inside one photograph can reach beyond another of a different
 * shape with the other two.
 */
export function fits({ left, top, right, bottom, angle }: Crop, { width, height }: Size): boolean {
  if (!angle) return true
  const turn = (angle * Math.PI) / 180
  const [across, down] = [(right - left) * width, (bottom - top) * height]
  const own = {
    width: across * Math.cos(turn) + down * Math.sin(turn),
    height: down * Math.cos(turn) - across * Math.sin(turn),
  }
  const others = [
    { x: left * width + own.width * Math.cos(turn), y: top * height + own.width * Math.sin(turn) },
    { x: left * width - own.height * Math.sin(turn), y: top * height + own.height * Math.cos(turn) },
  ]
  const isIn = (at: number, whole: number) => at >= -SHAPES_DIFFER * whole && at <= (1 + SHAPES_DIFFER) * whole
  return own.width > 0 && own.height > 0 && others.every(({ x, y }) => isIn(x, width) && isIn(y, height))
}
