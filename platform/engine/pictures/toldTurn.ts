import type { Crop } from '../contract.ts'
import { cornersOf } from '../crops.ts'
import { turnPoint } from './turn.ts'

/** EXIF codes by quarter turns clockwise: of pictures that are only turned, and of those that are mirrored first. */
const TURNS = [1, 6, 3, 8]
const MIRRORED = [2, 7, 4, 5]

/**
 * How a photograph is stored, and how it is shown until somebody turns it. Most HEIC files give their picture upright.
 */
export interface Stored {
  orientation?: number
  rotation?: number | null
  width?: number
  height?: number
}

/** Converts a turn of the displayed picture for other programs, which count from the stored picture. */
export function turnToTell(turn: number, stored: Stored): number {
  const { isMirrored, turns } = wayOf(stored)
  return at(isMirrored ? MIRRORED : TURNS, TURNS.indexOf(turn) + turns)
}
/** Converts a turn that another program wrote for the displayed picture. Returns nothing if it mirrors that picture. */
export function turnToShow(told: number, stored: Stored): number | undefined {
  const { isMirrored, turns } = wayOf(stored)
  const place = (isMirrored ? MIRRORED : TURNS).indexOf(told)
  return place < 0 ? undefined : at(TURNS, place - turns)
}

/** Converts a crop of the displayed picture for other programs, which measure it in the stored picture. */
export function cropToTell(crop: Crop, stored: Stored): Crop {
  const { width = 1, height = 1 } = stored
  const size = wayOf(stored).turns % 2 ? { width: height, height: width } : { width, height }
  return moveCrop(crop, size, stored, toStored, toShown)
}
export function cropToShow(told: Crop, stored: Stored): Crop {
  const { width = 1, height = 1 } = stored
  return moveCrop(told, { width, height }, stored, toShown, toStored)
}

interface Way {
  isMirrored: boolean
  /** Quarter turns clockwise, after mirroring. */
  turns: number
}
type Point = { x: number; y: number }

/** Returns how the stored picture becomes the displayed one, before anybody turns it. */
function wayOf({ orientation = 1, rotation }: Stored): Way {
  const isMirrored = MIRRORED.includes(orientation)
  const turns = (isMirrored ? MIRRORED : TURNS).indexOf(orientation) - TURNS.indexOf(rotation ?? 1)
  return { isMirrored, turns: (turns + 4) % 4 }
}
const at = (codes: number[], place: number) => codes[(place + 4) % 4]!
const mirror = ({ x, y }: Point): Point => ({ x: 1 - x, y })
const toShown = (point: Point, { isMirrored, turns }: Way) =>
  turnPoint(isMirrored ? mirror(point) : point, at(TURNS, turns))
function toStored(point: Point, { isMirrored, turns }: Way): Point {
  const turned = turnPoint(point, at(TURNS, -turns))
  return isMirrored ? mirror(turned) : turned
}

/** Moves the corners of a crop. The upper left one may become another one. */
function moveCrop(
  crop: Crop,
  size: { width: number; height: number },
  stored: Stored,
  move: typeof toShown,
  back: typeof toShown,
): Crop {
  const way = wayOf(stored)
  if (!way.isMirrored && !way.turns) return crop
  const cornerOf = cornersOf(crop, size)
  const corner = (x: number, y: number) => move(cornerOf(back({ x, y }, way)), way)
  const [first, last] = [corner(0, 0), corner(1, 1)]
  const edges = { left: first.x, top: first.y, right: last.x, bottom: last.y }
  const rounded = Object.entries(edges).map(([edge, value]) => [edge, Math.round(value * 1e6) / 1e6])
  return { ...(Object.fromEntries(rounded) as typeof edges), angle: way.isMirrored ? 0 - crop.angle : crop.angle }
}
