import { decodeSrgb, encodeSrgb } from '../pictures/find/lightSeen.ts'
import { curve, fixed, profileWith } from '../pictures/read/profiles.ts'
import { type Colour, clamp } from './colour.ts'

/** The number of colours in a profile's table. Browsers interpolate between them. */
export interface Fineness {
  nodes: number
  bytes: 1 | 2
}
export const FINE: Fineness = { nodes: 17, bytes: 2 }
/** For thumbnails, of which many are loaded. The profile has only 3 kB. */
export const COARSE: Fineness = { nodes: 9, bytes: 1 }

/** Converts linear sRGB to XYZ, as colour profiles use it. */
const SRGB_TO_XYZ = [
  [0.4360747, 0.3850649, 0.1430804],
  [0.2225045, 0.7168786, 0.0606169],
  [0.0139322, 0.0971045, 0.7141733],
]
/** Marks the profiles that `profileOf` makes. */
const MAKER = 'ORVL'

/**
 * Returns a colour profile (ICC) that replaces each colour with another one. Any browser applies it while decoding the
 * picture, so no picture has to be made again.
 */
export function profileOf(change: (colour: Colour) => Colour, { nodes, bytes }: Fineness): Buffer {
  const table = Buffer.alloc(20 + nodes ** 3 * 3 * bytes)
  table.fill(nodes, 0, 3)
  table[16] = bytes
  const most = 256 ** bytes - 1
  let at = 20
  for (let red = 0; red < nodes; red++)
    for (let green = 0; green < nodes; green++)
      for (let blue = 0; blue < nodes; blue++)
        for (const light of change([red / (nodes - 1), green / (nodes - 1), blue / (nodes - 1)]))
          at = table.writeUIntBE(Math.round(encodeSrgb(Math.max(0, Math.min(1, light))) * most), at, bytes)

  const asTheyAre = times(3, curve(0, [1]))
  const decoding = times(3, curve(3, [2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045]))
  // In these profiles, a stored 1 stands for half of the range.
  const matrix = fixed([...SRGB_TO_XYZ.flat().map(value => (value * 32_768) / 65_535), 0, 0, 0])
  const parts = [asTheyAre, matrix, decoding, padded(table), asTheyAre]
  const head = Buffer.alloc(32)
  head.write('mAB ')
  head.fill(3, 8, 10)
  let place = head.length
  for (const [index, part] of parts.entries()) {
    head.writeUInt32BE(place, 12 + index * 4)
    place += part.length
  }
  const profile = profileWith({ A2B0: Buffer.concat([head, ...parts]) })
  profile.write(MAKER, 80)
  return profile
}

/**
 * Returns such a profile with a further change to each colour it shows. Returns undefined for other profiles.
 * Colours are encoded as sRGB.
 */
export function recoloured(profile: Buffer, change: (colour: Colour) => Colour): Buffer | undefined {
  if (profile.toString('latin1', 80, 84) !== MAKER) return undefined
  const changed = Buffer.from(profile)
  const start = profile.readUInt32BE(136) // of the first tag
  const table = start + profile.readUInt32BE(start + 24)
  const [nodes, bytes] = [profile[table]!, profile[table + 16]!]
  const most = 256 ** bytes - 1
  for (let node = 0, at = table + 20; node < nodes ** 3; node++) {
    const colour = [0, 1, 2].map(channel => profile.readUIntBE(at + channel * bytes, bytes) / most) as Colour
    for (const value of change(colour)) at = changed.writeUIntBE(Math.round(clamp(value) * most), at, bytes)
  }
  return changed
}

const padded = (content: Buffer) => Buffer.concat([content, Buffer.alloc(-content.length & 3)])
const times = (count: number, content: Buffer) => Buffer.concat(Array(count).fill(content))

// ---------------------------------------------------------------------------------------------- the photograph's own

/**
 * Returns a function that converts colours with this profile to linear sRGB. Without a profile, or with an unusual one,
 * they count as sRGB.
 */
export function toLinearSrgb(profile: Buffer): (colour: Colour) => Colour {
  return toLinearSrgbIfKnown(profile) ?? asSrgb
}
/** Returns undefined for an unusual profile. */
export function toLinearSrgbIfKnown(profile: Buffer): ((colour: Colour) => Colour) | undefined {
  if (!profile.length) return asSrgb
  try {
    return readConversion(profile)
  } catch {
    return undefined
  }
}
const asSrgb = (colour: Colour) => colour.map(decodeSrgb) as Colour

function readConversion(profile: Buffer): ((colour: Colour) => Colour) | undefined {
  if (profile.toString('latin1', 16, 20) !== 'RGB ') return undefined
  const tags = new Map<string, number>()
  for (let at = 132, left = profile.readUInt32BE(128); left > 0 && left < 100; at += 12, left--)
    tags.set(profile.toString('latin1', at, at + 4), profile.readUInt32BE(at + 4))
  const places = ['rXYZ', 'gXYZ', 'bXYZ', 'rTRC', 'gTRC', 'bTRC'].map(name => tags.get(name))
  if (places.includes(undefined)) return undefined
  const columns = places.slice(0, 3).map(at => [8, 12, 16].map(offset => profile.readInt32BE(at! + offset) / 65_536))
  const curves = places.slice(3).map(at => readCurve(profile, at!))
  return colour => {
    const light = colour.map((value, channel) => curves[channel]!(value))
    const xyz = [0, 1, 2].map(row => columns.reduce((sum, column, at) => sum + column[row]! * light[at]!, 0))
    return XYZ_TO_SRGB.map(row => clamp(row.reduce((sum, factor, at) => sum + factor * xyz[at]!, 0))) as Colour
  }
}
const XYZ_TO_SRGB = [
  [3.1338561, -1.6168667, -0.4906146],
  [-0.9787684, 1.9161415, 0.033454],
  [0.0719453, -0.2289914, 1.4052427],
]

function readCurve(profile: Buffer, at: number): (value: number) => number {
  const number = (place: number) => profile.readInt32BE(at + 12 + place * 4) / 65_536
  if (profile.toString('latin1', at, at + 4) === 'para') {
    const kind = profile.readUInt16BE(at + 8)
    const power = number(0)
    if (kind !== 3 && kind !== 4) return value => value ** power
    const [a, b, c, d] = [1, 2, 3, 4].map(number) as [number, number, number, number]
    return value => (value >= d ? (a * value + b) ** power : c * value)
  }
  const count = profile.readUInt32BE(at + 8)
  if (count < 2) return value => value ** (count ? profile.readUInt16BE(at + 12) / 256 : 1)
  return value => profile.readUInt16BE(at + 12 + Math.round(value * (count - 1)) * 2) / 65_535
}
