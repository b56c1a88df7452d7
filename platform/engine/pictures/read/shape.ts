import type { Size } from './pixels.ts'

/** Cameras leave out some pixels at the edges, but never so many that the shape differs by a hundredth. */
const SHAPES_DIFFER = 0.01

interface Part extends Size {
  left: number
  top: number
}

/**
 * Returns the part of a larger picture that one of another shape shows. Cameras that are set to 16:9 or 1:1 cut their
 * JPEG from the middle, and still write all that the sensor sees.
 */
export function partShown(whole: Size, shown: Size): Part {
  const [across, down] = [whole.width * shown.height, whole.height * shown.width]
  if (Math.abs(across - down) <= SHAPES_DIFFER * across) return { left: 0, top: 0, ...sizeOf(whole) }
  const scale = Math.min(whole.width / shown.width, whole.height / shown.height)
  const [width, height] = [Math.round(shown.width * scale), Math.round(shown.height * scale)]
  return { left: Math.floor((whole.width - width) / 2), top: Math.floor((whole.height - height) / 2), width, height }
}
const sizeOf = ({ width, height }: Size): Size => ({ width, height })
