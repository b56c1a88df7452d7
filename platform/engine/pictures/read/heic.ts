import { descriptionsIn, findExif } from './boxes.ts'
import { readHead } from './captureTimes.ts'
import { isHeic } from './extension.ts'
import { readExif } from './jpeg.ts'
import type { Read } from './reader.ts'

/** Whether a file has to be decoded as HEIC. Clouds and phones also hand out JPEGs that are still called .HEIC. */
export async function holdsHeic(file: string): Promise<boolean> {
  if (!isHeic(file)) return false
  const head = await readHead(file).catch(() => undefined) // the decoder says why
  return head?.toString('hex', 0, 2) !== 'ffd8'
}

/** Returns the colour profile, or an empty buffer if there is none. */
export async function profileOfHeic(file: Buffer): Promise<Buffer> {
  const properties = await propertiesIn(file)
  const at = properties.indexOf('colrprof')
  return at < 4 ? Buffer.alloc(0) : properties.subarray(at + 8, at - 4 + properties.readUInt32BE(at - 4))
}

/**
 * Returns the EXIF code by which the decoded picture still has to be turned. Decoders turn it as the boxes `irot` and
 * `imir` say. Some phones and cameras write neither, and tell only in the EXIF data how they were held.
 */
export async function rotationOfHeic(file: Buffer): Promise<number> {
  const properties = await propertiesIn(file)
  if (properties.includes('irot') || properties.includes('imir')) return 1
  const { start, length } = (await findExif(readerIn(file)).catch(() => undefined)) ?? { start: 0, length: 0 }
  const exif = file.subarray(start, start + length)
  const begin = exif.toString('latin1', 0, 32).search(/II\*\0|MM\0\*/) // some phones leave out the mark before it
  if (begin < 0) return 1
  const { orientation } = readExif(exif.subarray(begin), 0)
  return [3, 6, 8].includes(orientation) ? orientation : 1
}

/** Returns what the file says about its pictures. Some phones write it after the pixels, which may look like any box. */
async function propertiesIn(file: Buffer): Promise<Buffer> {
  const { start, end } = (await descriptionsIn(readerIn(file))).get('iprp') ?? { start: 0, end: 0 }
  return file.subarray(start, end)
}

const readerIn =
  (file: Buffer): Read =>
  (start, length) =>
    file.subarray(start, start + length)
