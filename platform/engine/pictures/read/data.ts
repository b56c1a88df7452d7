import type { ByteRange } from '../types.ts'
import { boxesIn, findMainPicture, findTracks } from './boxes.ts'
import { findPixels } from './jpeg.ts'
import type { Read } from './reader.ts'
import { isBuiltLikeTiff, readDirectories } from './tags.ts'

/**
 * Finds the data of the picture itself, as the camera wrote them: programs that write into a file leave them as they
 * are, though they may move them. Returns the parts in order. A JPEG does not tell where its data end.
 */
export async function findData(read: Read): Promise<ByteRange[]> {
  const head = await read(0, 108)
  const mark = head.toString('latin1', 0, 12)
  if (mark.startsWith('\xff\xd8')) {
    const start = await findPixels(read)
    return start ? [{ start, length: Number.POSITIVE_INFINITY }] : []
  }
  if (mark.startsWith('FUJIFILM')) return upTo(head.readUInt32BE(100), head.readUInt32BE(104))
  if (mark.endsWith('ftypcrx ')) return await findInMovie(read)
  if (mark.startsWith('ftyp', 4)) return await findMainPicture(read)
  if (mark.startsWith('IIU')) return await findInFirstDirectory(read)
  return isBuiltLikeTiff(head) ? await findInDirectories(read) : []
}
const upTo = (start: number, length: number) => (start ? [{ start, length: length || UNTOLD }] : [])
/** Some cameras do not tell how much data there are. Every picture has at least this much. */
export const UNTOLD = 1 << 20

/** For Panasonic and Leica, where the usual entry is empty in newer files. */
async function findInFirstDirectory(read: Read): Promise<ByteRange[]> {
  const [first] = await readDirectories(read)
  return first ? upTo(first.value(0x0118) || first.value(0x0111), first.value(0x0117)) : []
}

async function findInMovie(read: Read): Promise<ByteRange[]> {
  for await (const box of boxesIn(read)) {
    if (box.kind !== 'moov') continue
    const sensors = (await findTracks(read, box)).filter(({ isSensor }) => isSensor)
    return sensors.sort((a, b) => b.length - a.length).slice(0, 1)
  }
  return []
}

/** Kinds of pictures that hold one value for each pixel of the sensor, or what it saw in three colours. */
const SENSOR = [32_803, 34_892]

async function findInDirectories(read: Read): Promise<ByteRange[]> {
  const all = await readDirectories(read)
  const sensors = all.filter(
    ({ value, place }) => !value(0x00fe) && (SENSOR.includes(value(0x0106)) || place(0xc640).length),
  )
  const pictures = (sensors.length ? sensors : all).map(async ({ place, values }) => {
    const [starts, lengths] = place(0x0144).length ? [0x0144, 0x0145] : [0x0111, 0x0117]
    const [places, sizes] = [await values(starts), await values(lengths)]
    return places.map((start, at) => ({ start, length: sizes[at] ?? 0 }))
  })
  const [largest = []] = (await Promise.all(pictures)).sort((a, b) => sizeOf(b) - sizeOf(a))
  return largest
}
const sizeOf = (parts: ByteRange[]): number => parts.reduce((sum, { length }) => sum + length, 0)
