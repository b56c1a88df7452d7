import type { ByteRange } from '../types.ts'
import { findPixels, type Read } from './jpeg.ts'
import { readDirectories } from './tags.ts'

/**
 * Where the data of the picture itself lie, as its camera has written them: what programs write into a file leaves them as
 * they are, though it may move them. Their parts in order; a JPEG does not tell where its own end.
 */
export async function findData(read: Read): Promise<ByteRange[]> {
  const head = await read(0, 16)
  const mark = head.toString('latin1', 0, 4)
  if (mark.startsWith('\xff\xd8')) {
    const start = await findPixels(read)
    return start === undefined ? [] : [{ start, length: Number.POSITIVE_INFINITY }]
  }
  if (/^(II(\*\0|RO|RS)|MM(\0\*|OR))/.test(mark)) return await findInDirectories(read)
  return []
}

/** Kinds of pictures that hold a value for each pixel of the sensor, or what it saw in three colours. */
const SENSOR = [32_803, 34_892]

async function findInDirectories(read: Read): Promise<ByteRange[]> {
  const pictures = []
  for (const { value, values } of await readDirectories(read)) {
    const [starts, lengths] = value(0x0144) ? [0x0144, 0x0145] : [0x0111, 0x0117]
    const places = await values(starts)
    const sizes = await values(lengths)
    const parts = places.map((start, at) => ({ start, length: sizes[at] ?? 0 }))
    const size = parts.reduce((sum, { length }) => sum + length, 0)
    pictures.push({ parts, size, isSensor: SENSOR.includes(value(0x0106)) && !value(0x00fe) })
  }
  const [largest] = pictures.sort((a, b) => Number(b.isSensor) - Number(a.isSensor) || b.size - a.size)
  return largest?.parts ?? []
}
