import type { Point, Size } from '../../core/geometry.ts'
import { cropPixelFrame, noCrop, rotatePointAbout, swapSizeForRotation } from './crop.ts'
import type { Crop } from './image.ts'
import { rotatePoint } from './rotation.ts'

/**
 * A crop while it is edited: a rectangle in pixels of the shown, turned picture, turned clockwise by its level angle.
 */
export interface CropGeometry {
  center: Point
  size: Size
  angle: number
  /** The size of the whole picture as it is shown. */
  picture: Size
  rotation: number
}

export function createCropGeometry(crop: Crop | null, picture: Size, rotation: number): CropGeometry {
  const stored = swapSizeForRotation(picture, rotation)
  const { left, top, right, bottom, angle } = crop ?? noCrop
  const { leveledCropWidthPx: width, leveledCropHeightPx: height } = cropPixelFrame(crop ?? noCrop, stored)
  const middle = rotatePoint({ x: (left + right) / 2, y: (top + bottom) / 2 }, rotation)
  return {
    center: { x: middle.x * picture.width, y: middle.y * picture.height },
    size: swapSizeForRotation({ width, height }, rotation),
    angle,
    picture,
    rotation,
  }
}

export function toExport({ center, size, angle, picture, rotation }: CropGeometry): Crop {
  const stored = swapSizeForRotation(picture, rotation)
  const middle = rotatePoint({ x: center.x / picture.width, y: center.y / picture.height }, -rotation)
  const { width, height } = swapSizeForRotation(size, rotation)
  const [x, y] = [middle.x * stored.width, middle.y * stored.height]
  const first = rotatePointAbout(x, y, x - width / 2, y - height / 2, angle)
  const last = rotatePointAbout(x, y, x + width / 2, y + height / 2, angle)
  return {
    left: first.x / stored.width,
    top: first.y / stored.height,
    right: last.x / stored.width,
    bottom: last.y / stored.height,
    angle,
  }
}

/** Fits a crop into the picture: moves it where it crosses an edge, and shrinks it where it is too large. */
export function fitted(frame: CropGeometry): CropGeometry {
  const { picture, center } = frame
  const reach = reachOf(frame)
  const shrink = Math.max(1, reach.width / picture.width, reach.height / picture.height)
  const size = { width: frame.size.width / shrink, height: frame.size.height / shrink }
  const [halfWidth, halfHeight] = [reach.width / shrink / 2, reach.height / shrink / 2]
  return {
    ...frame,
    size,
    center: {
      x: Math.min(Math.max(center.x, halfWidth), picture.width - halfWidth),
      y: Math.min(Math.max(center.y, halfHeight), picture.height - halfHeight),
    },
  }
}

/** Returns the size of the upright box around the crop. */
function reachOf({ size: { width, height }, angle }: CropGeometry): Size {
  const radians = (angle * Math.PI) / 180
  const [cos, sin] = [Math.abs(Math.cos(radians)), Math.abs(Math.sin(radians))]
  return { width: width * cos + height * sin, height: width * sin + height * cos }
}

export const toAspectRatio = (frame: CropGeometry, ratio: number): CropGeometry =>
  fitted({ ...frame, size: { width: frame.size.width, height: frame.size.width / ratio } })
export const toAngle = (frame: CropGeometry, angle: number): CropGeometry =>
  fitted({ ...frame, angle: Math.min(Math.max(angle, -45), 45) })

/** Returns the whole picture if the crop is only what a level angle has left of it. */
export function beforeLevelling(frame: CropGeometry): CropGeometry {
  const whole = createCropGeometry(null, frame.picture, frame.rotation)
  return isSameFrame(toAngle(whole, frame.angle), frame) ? whole : frame
}
/** Compares to a tenth of a pixel, because side files round. */
const isSameFrame = (one: CropGeometry, other: CropGeometry) =>
  Math.hypot(one.center.x - other.center.x, one.center.y - other.center.y) < 0.1 &&
  Math.hypot(one.size.width - other.size.width, one.size.height - other.size.height) < 0.1
export const flipped = (frame: CropGeometry): CropGeometry =>
  fitted({ ...frame, size: { width: frame.size.height, height: frame.size.width } })

/** Moves the picture under the crop, which stays in place on the screen. */
export function moved(frame: CropGeometry, by: Point): CropGeometry {
  const way = rotatePointAbout(0, 0, by.x, by.y, frame.angle)
  return fitted({ ...frame, center: { x: frame.center.x - way.x, y: frame.center.y - way.y } })
}

/** The edges that a handle moves: -1 for left or top, 1 for right or bottom. */
export interface Handle {
  x: -1 | 0 | 1
  y: -1 | 0 | 1
}
const SMALLEST = 20

/**
 * Drags edges of a crop, in the crop's own directions, up to the edge of the picture. The opposite edges stay where
 * they are in the picture. With `keepsRatio` the whole crop grows, by as much as the drag follows its diagonal.
 */
export function resized(frame: CropGeometry, handle: Handle, by: Point, keepsRatio: boolean): CropGeometry {
  // each edge of a corner goes as far as it can
  if (handle.x && handle.y && !keepsRatio)
    return resized(resized(frame, { ...handle, y: 0 }, by, false), { ...handle, x: 0 }, by, false)
  const { width, height } = frame.size
  let size = {
    width: Math.max(SMALLEST, width + handle.x * by.x),
    height: Math.max(SMALLEST, height + handle.y * by.y),
  }
  if (keepsRatio) {
    const [across, down] = [Math.abs(handle.x) * width, Math.abs(handle.y) * height]
    const way = (handle.x * by.x * across + handle.y * by.y * down) / (across ** 2 + down ** 2)
    const scale = Math.max(1 + way, SMALLEST / Math.min(width, height))
    size = { width: width * scale, height: height * scale }
  }
  const at = (part: number): CropGeometry => {
    const grown = { width: width + (size.width - width) * part, height: height + (size.height - height) * part }
    const shift = { x: (handle.x * (grown.width - width)) / 2, y: (handle.y * (grown.height - height)) / 2 }
    const way = rotatePointAbout(0, 0, shift.x, shift.y, frame.angle)
    return { ...frame, size: grown, center: { x: frame.center.x + way.x, y: frame.center.y + way.y } }
  }
  if (isInside(at(1))) return at(1)
  let [inside, outside] = [0, 1]
  for (let step = 0; step < 40; step++) {
    const middle = (inside + outside) / 2
    if (isInside(at(middle))) inside = middle
    else outside = middle
  }
  return at(inside)
}

/** This is less than the difference that tells a crop from the whole picture. */
const SLACK = 1e-5
function isInside(frame: CropGeometry): boolean {
  const { center, picture } = frame
  const { width, height } = reachOf(frame)
  return (
    center.x - width / 2 >= -SLACK &&
    center.y - height / 2 >= -SLACK &&
    center.x + width / 2 <= picture.width + SLACK &&
    center.y + height / 2 <= picture.height + SLACK
  )
}
