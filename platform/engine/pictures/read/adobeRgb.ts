// Many photographers set their cameras to Adobe RGB. Cameras put no profile into such a picture, but only note it in the
// EXIF data. Without its profile, the picture looks pale.
import { curve, profileWith, xyz } from './profiles.ts'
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
 * Whether a RAW file says so, which then holds for the pictures inside. `head` is its beginning. The pictures in a DNG file
 * have colours of their own.
 */
export function isRawInAdobeRgb(head: Buffer): boolean {
  const box = head.indexOf('CMT2') // in CR3 files
  const data = box < 0 ? head : head.subarray(box + 4)
  if (!isBuiltLikeTiff(data)) return false
  const { short, long, entries } = readTags(data)
  const first = entries(long(4))
  if (first.has(0xc612)) return false
  const exif = box < 0 ? entries(long(valueIn(first, 0x8769))) : first
  const space = short(valueIn(exif, 0xa001))
  return space ? space !== SRGB : isNikonInAdobeRgb(data.subarray(long(valueIn(exif, 0x927c))))
}

/** Nikon's RAW files say so only in the maker's note, which is built like a file of its own. */
function isNikonInAdobeRgb(note: Buffer): boolean {
  const { short, long, entries } = readTags(note.subarray(10))
  return note.toString('latin1', 0, 6) === 'Nikon\0' && short(valueIn(entries(long(4)), 0x001e)) === 2
}

/** Returns where the value of a tag lies. If there is no such tag, that is beyond the end, where everything reads as 0. */
const valueIn = (directory: Map<number, number>, tag: number) => (directory.get(tag) ?? Number.POSITIVE_INFINITY) + 8
