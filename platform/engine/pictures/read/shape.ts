import type { Size } from './pixels.ts'

/** Cameras leave out some pixels at the edges, but never so many that the shape differs by a hundredth. */
const SHAPES_DIFFER = 0.01

export function haveSameShape(one: Size, other: Size): boolean {
  const [across, down] = [one.width * other.height, one.height * other.width]
  return Math.abs(across - down) <= SHAPES_DIFFER * across
}

/**
 * Returns the part of a larger picture that one of another shape shows. Cameras that are set to 16:9 or 1:1 cut their
 * JPEG from the middle, and still write all that the sensor sees.
 */
export function partShown({ width, height }: Size, shown: Size): Size & { left: number; top: number } {
  if (haveSameShape({ width, height }, shown)) return { left: 0, top: 0, width, height }
  const scale = Math.min(width / shown.width, height / shown.height)
  const part = { width: Math.round(shown.width * scale), height: Math.round(shown.height * scale) }
  return { left: Math.floor((width - part.width) / 2), top: Math.floor((height - part.height) / 2), ...part }
}

/** Returns the size of a photograph from that of its sensor's data, and from a picture that shows all of it. */
export function photographSize({ width, height }: Size, shown: Size): Size {
  const isTurned = shown.height > shown.width && width > height // by a program that has left the sensor's data
  const part = partShown(isTurned ? { width: height, height: width } : { width, height }, shown)
  return { width: part.width, height: part.height }
}
