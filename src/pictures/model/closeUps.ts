import type { Point, Rect, Size } from '../../core/geometry.ts'
import type { Box } from '../../images/model/crop.ts'

/**
 * The parts to cut out of a photograph: each of these faces, or without any, the surroundings of a point. Both refer to
 * the picture as shown, uncropped.
 */
export interface CutOuts {
  faces: readonly Box[]
  /** The point to show; null for the middle. */
  point: Point | null
  /** The number of device pixels per layout pixel. */
  scale: number
}

/** A face's cell among the others, in whole layout pixels. */
export interface ElementPosition extends Rect {
  isFirstColumn: boolean
  isLastRow: boolean
}

/** With more faces, each would be too small to judge. */
export const MOST_FACES = 24

/**
 * Divides the panel into cells that are as close to squares as possible. Of equally good divisions, it takes the one
 * with fewer columns.
 */
export function cellsFor(count: number, panel: Size): ElementPosition[] {
  const ideal = Math.round(panel.width / Math.sqrt((panel.width * panel.height) / count))
  const offered = [ideal - 1, ideal, ideal + 1].map(columns => Math.min(count, Math.max(1, columns)))
  const squareness = (columns: number) => {
    const [width, height] = [panel.width / columns, panel.height / Math.ceil(count / columns)]
    return Math.max(width, height) / Math.min(width, height)
  }
  const columns = offered.reduce((best, next) => (squareness(next) < squareness(best) - 1e-9 ? next : best))
  const rows = Math.ceil(count / columns)
  const [width, height] = [panel.width / columns, panel.height / rows]
  return Array.from({ length: count }, (_, at) => {
    const [column, row] = [at % columns, Math.floor(at / columns)]
    const [x, y] = [Math.round(column * width), Math.round(row * height)]
    return {
      x,
      y,
      width: Math.round((column + 1) * width) - x,
      height: Math.round((row + 1) * height) - y,
      isFirstColumn: column === 0,
      isLastRow: row === rows - 1,
    }
  })
}

/**
 * Returns the part of a picture that fills a cell with a face. Small faces are not enlarged, but show more of their
 * surroundings.
 */
export function cutFace({ xmin, xmax, ymin, ymax }: Box, picture: Size, cell: Size): Rect {
  const [faceWidth, faceHeight] = [(xmax - xmin) * picture.width, (ymax - ymin) * picture.height]
  const aspect = cell.width / cell.height
  const width = Math.max(faceWidth, faceHeight * aspect)
  const height = Math.max(faceHeight, faceWidth / aspect)
  const grown = Math.max(1, cell.width / height, cell.height / height)
  const middle = { x: ((xmin + xmax) / 2) * picture.width, y: ((ymin + ymax) / 2) * picture.height }
  return inside({ width: width * grown, height: height * grown }, middle, picture)
}

/**
 * Returns the part of a picture around a point, or its middle. Around a given point, it shows twice as much as the
 * panel has pixels.
 */
export function cutAround(point: Point | null, picture: Size, panel: Size): Rect {
  const { x, y } = point ?? { x: 0.5, y: 0.5 }
  const factor = point ? 2 : 1
  const size = { width: panel.width * factor, height: panel.height * factor }
  return inside(size, { x: x * picture.width, y: y * picture.height }, picture)
}

/**
 * Shrinks the part until it fits, and only then moves it inside: the other way round, faces at the edge would be lost.
 */
function inside(wanted: Size, middle: Point, picture: Size): Rect {
  const shrunk = Math.min(1, picture.width / wanted.width, picture.height / wanted.height)
  const [width, height] = [wanted.width * shrunk, wanted.height * shrunk]
  const along = (at: number, length: number, whole: number) => Math.min(whole - length, Math.max(0, at - length / 2))
  return { x: along(middle.x, width, picture.width), y: along(middle.y, height, picture.height), width, height }
}
