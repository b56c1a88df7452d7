import type { FileMetadata } from '../types.ts'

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
