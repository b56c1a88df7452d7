import sharp, { type OutputInfo } from 'sharp'
import type { Crop } from '../contract.ts'
import type { Size } from '../crops.ts'

const LONG_EDGE = 320
/** No photographer tilts the camera further by mistake. */
const MOST = 8
const STEP = 0.25
const BINS = (2 * MOST) / STEP + 1
/** Lines that agree this much more than by chance are walls and horizons, not grass. */
const CLEAR = 3.5
/** A few edges agree by chance. */
const LEAST = 600

/** Nobody corrects a smaller tilt. */
const LEAST_TILT = 0.5

/**
 * Returns the crop that levels a tilted photograph, computed from any picture of it. Returns undefined if the
 * photograph is level or has too few clear lines.
 */
export async function levelCropOf(jpeg: Uint8Array): Promise<Crop | undefined> {
  const { data, info } = await sharp(jpeg, { failOn: 'none' })
    .resize(LONG_EDGE, LONG_EDGE, { fit: 'inside' })
    .raw()
    .toBuffer({ resolveWithObject: true })
  const tilt = tiltIn(softened(data, info), info.width, info.height)
  return tilt === undefined || Math.abs(tilt) < LEAST_TILT ? undefined : turnedCrop(-tilt, info)
}

/** Returns the largest crop with the photograph's shape. */
export function turnedCrop(angle: number, { width, height }: Size): Crop {
  const [cos, sin] = [Math.cos((angle * Math.PI) / 180), Math.sin((angle * Math.PI) / 180)]
  const scale = Math.min(
    width / (width * cos + height * Math.abs(sin)),
    height / (width * Math.abs(sin) + height * cos),
  )
  const across = (scale * (width * cos - height * sin)) / width / 2
  const down = (scale * (width * sin + height * cos)) / height / 2
  return { left: 0.5 - across, top: 0.5 - down, right: 0.5 + across, bottom: 0.5 + down, angle }
}

/**
 * Returns a blurred brightness picture. Green is nearly the brightness. This is done here because it is faster for
 * thousands of photographs.
 */
function softened(pixels: Uint8Array, { channels, ...size }: OutputInfo): Uint8Array {
  const green = channels > 2 ? 1 : 0
  const grey = new Uint8Array(size.width * size.height)
  for (let at = 0; at < grey.length; at++) grey[at] = pixels[at * channels + green]!
  return soften(soften(grey, size, 2, 0), size, 0, 2)
}

/** Blurs along rows or columns. The outermost pixels stay as they are, because their neighbours are unknown. */
function soften(from: Uint8Array, { width, height }: Size, left: number, top: number): Uint8Array {
  const soft = from.slice()
  const step = left ? 1 : width
  for (let y = top; y < height - top; y++)
    for (let at = y * width + left; at < (y + 1) * width - left; at++) {
      const beside = from[at - step]! + from[at + step]!
      const beyond = from[at - 2 * step]! + from[at + 2 * step]!
      soft[at] = (beyond + 4 * beside + 6 * from[at]! + 8) >> 4
    }
  return soft
}

/** Returns by how many degrees the picture must be turned clockwise to be level. */
function tiltIn(grey: Uint8Array, width: number, height: number): number | undefined {
  const votes = new Float64Array(BINS)
  const { edges, columns, rows } = edgesOf(grey, width, height)
  const row = 3 * columns
  // For squares of four tiles, measure how strongly their edges run in one direction.
  for (let down = 0; down + 1 < rows; down++)
    for (let across = 0; across + 1 < columns; across++) {
      const at = row * down + 3 * across
      const sum = (part: number) =>
        edges[at + part]! + edges[at + 3 + part]! + edges[at + row + part]! + edges[at + row + 3 + part]!
      const [xx, yy, xy] = [sum(0), sum(1), sum(2)]
      const strength = xx + yy
      if (strength < 40_000) continue
      const oneness = Math.hypot(xx - yy, 2 * xy) / strength
      if (oneness < 0.9) continue
      const angle = (Math.atan2(2 * xy, xx - yy) / 2) * (180 / Math.PI) // across the edge
      const tilt = ((((angle + 45) % 90) + 90) % 90) - 45
      if (Math.abs(tilt) <= MOST) votes[Math.round((tilt + MOST) / STEP)]! += Math.log(strength) * oneness ** 8
    }
  return clearest(votes)
}

const TILE = 4

/**
 * Returns three numbers for each tile: how much the brightness changes across, down, and in both directions together.
 */
function edgesOf(grey: Uint8Array, width: number, height: number) {
  const columns = Math.floor((width - 2) / TILE)
  const rows = Math.floor((height - 2) / TILE)
  const edges = new Int32Array(3 * columns * rows)
  for (let y = 1; y <= rows * TILE; y++) {
    const row = columns * Math.floor((y - 1) / TILE)
    for (let x = 1; x <= columns * TILE; x++) {
      const at = y * width + x
      const [above, below] = [at - width, at + width]
      const falling = grey[below + 1]! - grey[above - 1]!
      const rising = grey[above + 1]! - grey[below - 1]!
      const dx = falling + rising + 2 * (grey[at + 1]! - grey[at - 1]!)
      const dy = falling - rising + 2 * (grey[below]! - grey[above]!)
      const tile = 3 * (row + Math.floor((x - 1) / TILE))
      edges[tile]! += dx * dx
      edges[tile + 1]! += dy * dy
      edges[tile + 2]! += dx * dy
    }
  }
  return { edges, columns, rows }
}

function clearest(votes: Float64Array): number | undefined {
  const smooth = Array.from(votes, (_, bin) =>
    [-3, -2, -1, 0, 1, 2, 3].reduce((sum, off) => sum + (votes[bin + off] ?? 0) * (4 - Math.abs(off)), 0),
  )
  const usual = smooth.reduce((sum, value) => sum + value, 0) / smooth.length
  const best = smooth.indexOf(Math.max(...smooth))
  if (smooth[best]! < Math.max(LEAST, CLEAR * usual) || best < 3 || best > BINS - 4) return undefined
  let [sum, weight] = [0, 0]
  for (let bin = best - 3; bin <= best + 3; bin++) {
    sum += bin * votes[bin]!
    weight += votes[bin]!
  }
  return -((sum / weight) * STEP - MOST)
}
