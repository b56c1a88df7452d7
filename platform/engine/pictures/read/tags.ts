import type { ByteRange, FileMetadata } from '../types.ts'
import type { Read } from './reader.ts'

/** Reads lists of tags as cameras write them. Anything beyond the end reads as 0. */
export function readTags(data: Buffer) {
  const little = data.toString('latin1', 0, 2) === 'II'
  const short = (at: number) => (at + 2 > data.length ? 0 : little ? data.readUInt16LE(at) : data.readUInt16BE(at))
  const long = (at: number) => (at + 4 > data.length ? 0 : little ? data.readUInt32LE(at) : data.readUInt32BE(at))
  /** Returns where the entry of each tag lies, keyed by tag. */
  const entries = (directory: number) => {
    const count = directory ? Math.min(short(directory), 1000) : 0
    return new Map(Array.from({ length: count }, (_, i) => directory + 2 + i * 12).map(at => [short(at), at]))
  }
  return { short, long, entries }
}

interface Directory {
  /** Returns the only value of a tag, or 0 if there is none. */
  value: (tag: number) => number
  values: (tag: number) => Promise<number[]>
  /** Returns where the bytes of a longer value lie. */
  place: (tag: number) => ByteRange
}

const MOST_DIRECTORIES = 24
const MOST_VALUES = 20_000

/** Whether a file is built like TIFF. Some makers begin theirs with signs of their own. */
export const isBuiltLikeTiff = (head: Buffer): boolean =>
  /^(II(\*\0|U\0|R[OS])|MM(\0\*|OR))/.test(head.toString('latin1', 0, 4))

/** Reads the directories of a file that is built like TIFF. Each is followed by the ones inside it. */
export async function readDirectories(read: Read): Promise<Directory[]> {
  const head = await read(0, 8)
  /** Reads numbers in the byte order of the file. */
  const numbersIn = (data: Buffer) => readTags(Buffer.concat([head.subarray(0, 2), data]))
  const places = [numbersIn(head).long(6)]
  const seen = new Set([0])
  const directories: Directory[] = []
  for (let at = places.shift(); at !== undefined && directories.length < MOST_DIRECTORIES; at = places.shift()) {
    if (seen.has(at)) continue
    seen.add(at)
    const count = Math.min(numbersIn(await read(at, 2)).short(2), 1000)
    const table = await read(at, count * 12 + 6)
    const { short, long, entries } = numbersIn(table)
    const own = entries(2)
    const isShort = (entry: number) => short(entry + 2) === 3
    const place = (tag: number) => {
      const entry = own.get(tag)
      return entry === undefined ? { start: 0, length: 0 } : { start: long(entry + 8), length: long(entry + 4) }
    }
    const value = (tag: number) => {
      const entry = own.get(tag)
      return entry === undefined ? 0 : isShort(entry) ? short(entry + 8) : long(entry + 8)
    }
    const values = async (tag: number) => {
      const entry = own.get(tag)
      if (entry === undefined) return []
      const length = Math.min(long(entry + 4), MOST_VALUES)
      const bytes = isShort(entry) ? 2 : 4
      const isInside = length * bytes <= 4
      const data = isInside ? table.subarray(entry + 6) : await read(long(entry + 8), length * bytes)
      const numbers = numbersIn(data)
      return Array.from({ length }, (_, i) => (isShort(entry) ? numbers.short : numbers.long)(2 + i * bytes))
    }
    directories.push({ value, values, place })
    places.unshift(...(await values(0x014a)).slice(0, 8), long(4 + count * 12))
  }
  return directories
}

/**
 * Finds the pictures inside a RAW file that is built like TIFF, as most are. This takes no time, while ExifTool needs a
 * moment. Returns undefined if there are none, or if they lie elsewhere.
 */
export async function readRawHead(
  read: Read,
): Promise<Pick<FileMetadata, 'orientation' | 'embedded' | 'width' | 'height'> | undefined> {
  if (!/^(II\*\0|MM\0\*)/.test((await read(0, 4)).toString('latin1'))) return undefined
  const directories = await readDirectories(read)
  const embedded = directories
    .map(({ value }) => {
      const isJpeg = [6, 7].includes(value(0x0103))
      const [start, length] = value(0x0201) ? [0x0201, 0x0202] : isJpeg ? [0x0111, 0x0117] : [0, 0]
      return { start: value(start), length: value(length) }
    })
    .filter(({ start, length }) => start && length)
    .sort((a, b) => b.length - a.length)
  if (!embedded.length) return undefined
  const orientation = directories[0]!.value(0x0112)
  const sizes = await Promise.all(directories.map(sizeIn))
  return {
    orientation: orientation >= 1 && orientation <= 8 ? orientation : 1,
    embedded,
    width: Math.max(...sizes.map(([width = 0]) => width)),
    height: Math.max(...sizes.map(([, height = 0]) => height)),
  }
}

/** Returns the size of a picture. Sony's tiles of sensor data hold more than the photograph, whose size is beside them. */
async function sizeIn({ value, values }: Directory): Promise<number[]> {
  const inTiles = value(0x0142) ? await values(0x74c8) : []
  return inTiles.length ? inTiles : [value(0x0100), value(0x0101)]
}
