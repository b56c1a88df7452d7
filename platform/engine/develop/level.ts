import sharp from 'sharp'
import type { Crop } from '../contract.ts'
import type { Size } from '../crops.ts'

const LONG_EDGE = 320
/** No photographer tilts further by mistake. */
const MOST = 8
const STEP = 0.25
const BINS = (2 * MOST) / STEP + 1
/** Lines that agree so much more than chance would have it are walls and horizons, not grass. */
const CLEAR = 3.5
/** A few edges agree by chance. */
const LEAST = 600

/** Less is nobody's mistake. */
const LEAST_TILT = 0.5

/** The crop in which a tilted photograph is level, from any picture of it. Nothing where it is, or no lines tell. */
export async function levelCropOf(jpeg: Uint8Array): Promise<Crop | undefined> {
  const { data, info } = await sharp(jpeg, { failOn: 'none' })
    .greyscale()
    .resize(LONG_EDGE, LONG_EDGE, { fit: 'inside' })
    .blur(1)
    .raw()
    .toBuffer({ resolveWithObject: true })
  const tilt = tiltIn(data, info.width, info.height)
  return tilt === undefined || Math.abs(tilt) < LEAST_TILT ? undefined : turnedCrop(-tilt, info)
}

/** The largest one of the same shape. */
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

/** By how many degrees it has to be turned clockwise, so that what is level in the world is level in it. */
function tiltIn(grey: Uint8Array, width: number, height: number): number | undefined {
  const votes = new Float64Array(BINS)
  const at = (x: number, y: number) => grey[y * width + x]!
  // of small squares, how strongly their edges run in one direction
  const SIDE = 8
  for (let top = 1; top + SIDE < height; top += SIDE / 2)
    for (let left = 1; left + SIDE < width; left += SIDE / 2) {
      let [xx, yy, xy] = [0, 0, 0]
      for (let y = top; y < top + SIDE; y++)
        for (let x = left; x < left + SIDE; x++) {
          const dx =
            at(x + 1, y - 1) +
            2 * at(x + 1, y) +
            at(x + 1, y + 1) -
            at(x - 1, y - 1) -
            2 * at(x - 1, y) -
            at(x - 1, y + 1)
          const dy =
            at(x - 1, y + 1) +
            2 * at(x, y + 1) +
            at(x + 1, y + 1) -
            at(x - 1, y - 1) -
            2 * at(x, y - 1) -
            at(x + 1, y - 1)
          xx += dx * dx
          yy += dy * dy
          xy += dx * dy
        }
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
