import type { HotPoint, Rotation } from './image.ts'

/** EXIF orientation codes of pictures that are turned but not mirrored. */
export const exifOrientationToDegrees: { readonly [code: number]: Rotation | undefined } = {
  1: 0,
  3: 180,
  6: 90,
  8: 270,
}

const codes: Record<Rotation, number> = { 0: 1, 90: 6, 180: 3, 270: 8 }
export function degreesToExifOrientation(rotation: Rotation | null): number {
  return codes[rotation ?? 0]
}

export function quarterTurnRotation(image: { rotation: Rotation | null }, direction: 'CW' | 'CCW'): Rotation {
  return (((image.rotation ?? 0) + (direction === 'CW' ? 90 : 270)) % 360) as Rotation
}

/** Turns a point with its picture. The point is in fractions of the picture. */
export function rotatePoint({ x, y }: { x: number; y: number }, degrees: number): { x: number; y: number } {
  const turn = (degrees + 360) % 360
  if (turn === 90) return { x: 1 - y, y: x }
  if (turn === 180) return { x: 1 - x, y: 1 - y }
  if (turn === 270) return { x: y, y: 1 - x }
  return { x, y }
}

/** Converts a point of the picture as shown to the picture as stored. */
export function unrotateHotPoint(point: HotPoint, degrees: number): HotPoint {
  return { ...rotatePoint(point, -degrees), heat: point.heat }
}

export function getRotatedHotPoint(image: { hotPoint?: HotPoint; rotation?: Rotation | null }): HotPoint | undefined {
  return image.hotPoint && { ...rotatePoint(image.hotPoint, image.rotation ?? 0), heat: image.hotPoint.heat }
}
