// Many photographers set their cameras to Adobe RGB. Cameras put no profile into such a picture, but only note it in the
// EXIF data. Without its profile, the picture looks pale.
import { curve, profileWith, xyz } from './profiles.ts'
import type { Read } from './reader.ts'
import { isBuiltLikeTiff, readTags } from './tags.ts'

const gamma = curve(0, [563 / 256])
export const ADOBE_RGB = profileWith({
  rXYZ: xyz([0.60974, 0.31111, 0.01947]),
  gXYZ: xyz([0.20528, 0.62567, 0.06087]),
  bXYZ: xyz([0.14919, 0.06322, 0.74457]),
  rTRC: gamma,
  gTRC: gamma,
  bTRC: gamma,
})

const SRGB = 1

/** Whether the EXIF data of a JPEG say so. Copies that were converted to sRGB keep one of the two notes. */
export function notesAdobeRgb(exif: Buffer): boolean {
  const { short, long, entries } = readTags(exif)
  const own = entries(long(valueIn(entries(long(4)), 0x8769)))
  const index = valueIn(entries(long(valueIn(own, 0xa005))), 1)
  return short(valueIn(own, 0xa001)) !== SRGB && exif.toString('latin1', index, index + 3) === 'R03'
}

/**
 * Whether a RAW file says so, which then holds for the pictures inside. The pictures in a DNG file have colours of their
 * own.
 */
export async function isRawInAdobeRgb(read: Read): Promise<boolean> {
  const head = await read(0, 65_536)
  const box = head.indexOf('CMT2') // in CR3 files
  const start = box < 0 ? 0 : box + 4
  if (!isBuiltLikeTiff(head.subarray(start))) return false
  const first = await readFirstDirectory(read, start)
  if (first(0xc612)) return false
  const exif = box < 0 ? await readDirectory(read, 0, first(0x8769)) : first
  if (exif(0xa001)) return exif(0xa001) !== SRGB
  // Nikon's RAW files say so only in the maker's note, which is built like a file of its own.
  const note = exif(0x927c)
  const isNikon = note > 0 && (await read(note, 6)).toString('latin1') === 'Nikon\0'
  return isNikon && (await readFirstDirectory(read, note + 10))(0x001e) === 2
}

const readFirstDirectory = async (read: Read, start: number) =>
  readDirectory(read, start, readTags(await read(start, 8)).long(4))

/** Returns a function that gives the only value of a tag, or 0 if there is none. */
async function readDirectory(read: Read, start: number, at: number): Promise<(tag: number) => number> {
  const order = await read(start, 2)
  const { short, long, entries } = readTags(Buffer.concat([order, at ? await read(start + at, 4096) : NOTHING]))
  const places = entries(2)
  return tag => {
    const place = places.get(tag)
    return place === undefined ? 0 : short(place + 2) === 3 ? short(place + 8) : long(place + 8)
  }
}
const NOTHING = Buffer.alloc(0)

/** Returns where the value of a tag lies. If there is no such tag, that is beyond the end, where everything reads as 0. */
const valueIn = (directory: Map<number, number>, tag: number) => (directory.get(tag) ?? Number.POSITIVE_INFINITY) + 8
