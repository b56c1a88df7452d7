import { readExif } from './jpeg.ts'

/** The boxes that describe the picture are at the beginning of the file. */
const HEAD = 65_536

/** Returns the colour profile, or an empty buffer if there is none. */
export function profileOfHeic(file: Buffer): Buffer {
  const at = file.subarray(0, HEAD).indexOf('colrprof')
  return at < 4 ? Buffer.alloc(0) : file.subarray(at + 8, at - 4 + file.readUInt32BE(at - 4))
}

/**
 * Returns the EXIF code by which the decoded picture still has to be turned. Decoders turn it as the boxes `irot` and
 * `imir` say. Some phones and cameras write neither, and tell only in the EXIF data how they were held.
 */
export function rotationOfHeic(file: Buffer): number {
  const head = file.subarray(0, HEAD)
  if (head.includes('irot') || head.includes('imir')) return 1
  const at = Math.max(file.indexOf('Exif\0\0II*\0'), file.indexOf('Exif\0\0MM\0*'))
  const { orientation } = readExif(file.subarray(at + 6, at + 6 + HEAD), 0)
  return at >= 0 && [3, 6, 8].includes(orientation) ? orientation : 1
}
