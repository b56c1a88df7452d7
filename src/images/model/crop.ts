import type { Point, Rect, Size } from '../../core/geometry.ts'
import type { Crop } from './image.ts'
import { rotatePoint } from './rotation.ts'

/**
 * A crop is stored in fractions of the picture as stored. (left, top) and (right, bottom) are opposite corners of a
 * rectangle that is turned clockwise by the level angle.
 */
export const noCrop: Crop = Object.freeze({ left: 0, top: 0, right: 1, bottom: 1, angle: 0 })

const TOLERANCE = 1e-6

export function isNoCrop(crop: Crop, tolerance = TOLERANCE): boolean {
  return cropsEqual(crop, noCrop, tolerance)
}

export function cropsEqual(a: Crop | null | undefined, b: Crop | null | undefined, tolerance = TOLERANCE): boolean {
  if (!a || !b) return a === b
  return (['left', 'top', 'right', 'bottom', 'angle'] as const).every(edge => Math.abs(a[edge] - b[edge]) < tolerance)
}

// ------------------------------------------------------------------------------------------- quarter turns

export interface Box {
  xmin: number
  xmax: number
  ymin: number
  ymax: number
}

export const isQuarterTurn = (rotation: number): boolean => Math.abs(rotation) === 90 || Math.abs(rotation) === 270

/** Turns a box with its picture. The box is in fractions of the picture. */
export function rotateNormalizedBox({ xmin, xmax, ymin, ymax }: Box, rotation: number): Box {
  const a = rotatePoint({ x: xmin, y: ymin }, rotation)
  const b = rotatePoint({ x: xmax, y: ymax }, rotation)
  return { xmin: Math.min(a.x, b.x), xmax: Math.max(a.x, b.x), ymin: Math.min(a.y, b.y), ymax: Math.max(a.y, b.y) }
}

export function rotateCropRect({ left, top, right, bottom, angle }: Crop, rotation: number): Crop {
  const box = rotateNormalizedBox({ xmin: left, xmax: right, ymin: top, ymax: bottom }, rotation)
  return { left: box.xmin, top: box.ymin, right: box.xmax, bottom: box.ymax, angle }
}

export function swapSizeForRotation({ width, height }: Size, rotation: number): Size {
  return isQuarterTurn(rotation) ? { width: height, height: width } : { width, height }
}

// ------------------------------------------------------------------------------------------- levelled crops

/** Turns a point clockwise about a centre. It needs pixels, because fractions of a picture are not square. */
export function rotatePointAbout(cx: number, cy: number, px: number, py: number, degrees: number): Point {
  const radians = (degrees * Math.PI) / 180
  const [cos, sin] = [Math.cos(radians), Math.sin(radians)]
  return { x: cx + (px - cx) * cos - (py - cy) * sin, y: cy + (px - cx) * sin + (py - cy) * cos }
}

export interface CropPixelFrame {
  imageWidthPx: number
  imageHeightPx: number
  levelAngleDeg: number
  cropOriginXPx: number
  cropOriginYPx: number
  leveledCropWidthPx: number
  leveledCropHeightPx: number
}

/** Returns the crop in pixels of the picture as stored. */
export function cropPixelFrame({ left, top, right, bottom, angle }: Crop, { width, height }: Size): CropPixelFrame {
  const [x, y] = [left * width, top * height]
  const corner = rotatePointAbout(x, y, right * width, bottom * height, -angle)
  return {
    imageWidthPx: width,
    imageHeightPx: height,
    levelAngleDeg: angle,
    cropOriginXPx: x,
    cropOriginYPx: y,
    leveledCropWidthPx: corner.x - x,
    leveledCropHeightPx: corner.y - y,
  }
}

/** Returns the size of a photograph as it is shown: cropped and turned. */
export function shownSize(stored: Size, crop: Crop | null, rotation: number): Size {
  if (!crop) return swapSizeForRotation(stored, rotation)
  const { leveledCropWidthPx, leveledCropHeightPx } = cropPixelFrame(crop, stored)
  const size = { width: Math.max(1, leveledCropWidthPx), height: Math.max(1, leveledCropHeightPx) }
  return swapSizeForRotation(size, rotation)
}

/** Converts fractions of the turned picture to fractions of its crop. `stored` is the size of the picture as stored. */
export function mapPointToCropSpace(crop: Crop, point: Point, stored: Size, rotation = 0): Point {
  return mapToFrame(cropPixelFrame(crop, stored), point, rotation)
}

export function mapRectToCropSpace<R extends Rect>(crop: Crop, rect: R, stored: Size, rotation = 0): R & { raw: Box } {
  const frame = cropPixelFrame(crop, stored)
  const { x, y, width, height } = rect
  const corners = [
    { x, y },
    { x: x + width, y },
    { x: x + width, y: y + height },
    { x, y: y + height },
  ].map(corner => mapToFrame(frame, corner, rotation))
  const xs = corners.map(corner => corner.x)
  const ys = corners.map(corner => corner.y)
  const raw = { xmin: Math.min(...xs), xmax: Math.max(...xs), ymin: Math.min(...ys), ymax: Math.max(...ys) }
  return { ...rect, raw, x: raw.xmin, y: raw.ymin, width: raw.xmax - raw.xmin, height: raw.ymax - raw.ymin }
}

function mapToFrame(frame: CropPixelFrame, point: Point, rotation: number): Point {
  const { leveledCropWidthPx: width, leveledCropHeightPx: height, cropOriginXPx: left, cropOriginYPx: top } = frame
  if (width < 1 || height < 1) return { x: 0.5, y: 0.5 }
  const stored = rotatePoint(point, -rotation)
  const at = rotatePointAbout(
    left,
    top,
    stored.x * frame.imageWidthPx,
    stored.y * frame.imageHeightPx,
    -frame.levelAngleDeg,
  )
  return rotatePoint({ x: (at.x - left) / width, y: (at.y - top) / height }, rotation)
}
