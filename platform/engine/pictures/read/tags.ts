import type { FileMetadata } from '../types.ts'
import type { Read } from './jpeg.ts'

/** Lists of tags as cameras write them. What lies beyond the end reads as 0. */
export function readTags(data: Buffer) {
  const little = data.toString('latin1', 0, 2) === 'II'
  const short = (at: number) => (at + 2 > data.length ? 0 : little ? data.readUInt16LE(at) : data.readUInt16BE(at))
  const long = (at: number) => (at + 4 > data.length ? 0 : little ? data.readUInt32LE(at) : data.readUInt32BE(at))
  /** Where the entry of each tag lies. */
  const entries = (directory: number) => {
    const count = directory ? Math.min(short(directory), 1000) : 0
    return new Map(Array.from({ length: count }, (_, i) => directory + 2 + i * 12).map(at => [short(at), at]))
  }
  return { short, long, entries }
}

/**
 * The pictures inside RAW files that are built like TIFF, as most are: found at once, where ExifTool needs a moment.
 * Undefined where there are none, or where they hide elsewhere.
 */
export function readRawHead(
  head: Buffer,
): Pick<FileMetadata, 'orientation' | 'embedded' | 'width' | 'height'> | undefined {
  if (!/^(II\*\0|MM\0\*)/.test(head.toString('latin1', 0, 4))) return undefined
  const { short, long, entries } = readTags(head)
  const numberAt = (entry: number) => (short(entry + 2) === 3 ? short(entry + 8) : long(entry + 8))

  const directories: Map<number, number>[] = []
  for (let at = long(4); at && directories.length < 16; at = long(at + 2 + short(at) * 12)) {
    const directory = entries(at)
    directories.push(directory)
    const inner = directory.get(0x014a)
    const count = inner ? Math.min(long(inner + 4), 8) : 0
    for (let i = 0; i < count; i++)
      directories.push(entries(count === 1 ? long(inner! + 8) : long(long(inner! + 8) + i * 4)))
  }
  const value = (directory: Map<number, number> | undefined, tag: number) => {
    const entry = directory?.get(tag)
    return entry === undefined ? 0 : numberAt(entry)
  }
  const embedded = directories
    .map(directory => {
      const isJpeg = [6, 7].includes(value(directory, 0x0103))
      const [start, length] = directory.has(0x0201) ? [0x0201, 0x0202] : isJpeg ? [0x0111, 0x0117] : [0, 0]
      return { start: value(directory, start), length: value(directory, length) }
    })
    .filter(({ start, length }) => start && length)
    .sort((a, b) => b.length - a.length)
  if (!embedded.length) return undefined
  const orientation = value(directories[0], 0x0112)
  return {
    orientation: orientation >= 1 && orientation <= 8 ? orientation : 1,
    embedded,
    width: Math.max(...directories.map(directory => value(directory, 0x0100))),
    height: Math.max(...directories.map(directory => value(directory, 0x0101))),
  }
}

export interface Directory {
  /** 0 where there is none. */
  value: (tag: number) => number
  values: (tag: number) => Promise<number[]>
}

const MOST_DIRECTORIES = 24
const MOST_VALUES = 50_000

/** The directories of a file that is built like TIFF, wherever in it they lie. */
export async function readDirectories(read: Read): Promise<Directory[]> {
  const order = await read(0, 8)
  const numbersIn = (data: Buffer) => readTags(Buffer.concat([order.subarray(0, 2), data]))
  const left = [numbersIn(order).long(6)]
  const seen = new Set<number>([0])
  const directories: Directory[] = []
  for (const at of left) {
    if (seen.has(at) || directories.length === MOST_DIRECTORIES) continue
    seen.add(at)
    const count = Math.min(numbersIn(await read(at, 2)).short(2), 1000)
    const { short, long, entries } = numbersIn(await read(at, count * 12 + 6))
    const own = entries(2)
    const values = async (tag: number) => {
      const entry = own.get(tag)
      if (entry === undefined) return []
      const [type, length] = [short(entry + 2), Math.min(long(entry + 4), MOST_VALUES)]
      const bytes = type === 3 ? 2 : 4
      const data = numbersIn(length * bytes > 4 ? await read(long(entry + 8), length * bytes) : Buffer.alloc(0))
      const [from, numbers] = length * bytes > 4 ? [2, data] : [entry + 8, { short, long }]
      return Array.from({ length }, (_, i) => (type === 3 ? numbers.short : numbers.long)(from + i * bytes))
    }
    const value = (tag: number) => {
      const entry = own.get(tag)
      return entry === undefined ? 0 : short(entry + 2) === 3 ? short(entry + 8) : long(entry + 8)
    }
    directories.push({ value, values })
    left.push(...(await values(0x014a)).slice(0, 8), long(2 + 2 + count * 12))
  }
  return directories
}
