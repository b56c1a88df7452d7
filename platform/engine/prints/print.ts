// A photograph is recognised by its print, a hash of a few kB of its picture, wherever its file is and whatever its
// name. Every exposure has its own noise, and programs that write into a file keep the picture's data, though they may
// move them. `pictures/read/data.ts` finds these data in each kind of file. The few pictures without a print are
// recognised by size and time.
import { hash } from 'node:crypto'
import type { Stats } from 'node:fs'
import { zstdCompressSync } from 'node:zlib'
import { open, stat } from '../../disk.ts'
import { findData, sizeOf } from '../pictures/read/data.ts'
import { type Read, readerOf } from '../pictures/read/reader.ts'
import type { ByteRange } from '../pictures/types.ts'

/**
 * The print of a file, and its size and times at the moment when the print was read. Times are in milliseconds, as in
 * `stat`.
 */
export interface FileWithPrint {
  size: number
  mtimeMs: number
  ctimeMs: number
  /** '' if the picture has no print; undefined if the file must not be read now. */
  print?: string
  /** The size of the file from where the picture's data begin, after its metadata. */
  rest?: number
}

/**
 * Reads the print of a file. Throws, as `open` does, if the file is missing or locked. Does not read files that are
 * only in a cloud: their `print` is undefined.
 */
export async function readPrint(path: string): Promise<FileWithPrint> {
  const away = await inCloud(path)
  if (away) return { size: away.size, mtimeMs: away.mtimeMs, ctimeMs: away.ctimeMs }
  await using file = await open(path)
  const { size, mtimeMs, ctimeMs } = await file.stat() // before reading, so that later changes have another time
  const read = bounded(readerOf(file), size)
  try {
    const parts = await findData(read)
    if (!parts[0]) return { size, mtimeMs, ctimeMs, print: '' }
    const rest = size - parts[0].start
    return { size, mtimeMs, ctimeMs, print: await printOf(read, parts, rest), rest }
  } catch (error) {
    if (error instanceof RangeError) return { size, mtimeMs, ctimeMs, print: '' } // a damaged file points behind its end
    throw error
  }
}

/**
 * Returns the facts of a file if its data are only in a cloud, otherwise undefined. A Mac would download it as soon as
 * it is opened. On Linux, no cloud does this, and some disks never tell how much space a file takes.
 */
async function inCloud(path: string): Promise<Stats | undefined> {
  if (process.platform === 'linux') return undefined
  const facts = await stat(path)
  return facts.size > SMALL && facts.blocks === 0 ? facts : undefined
}

/** Windows stores smaller files in its list of files, so they take no space of their own. */
const SMALL = 4096

const PIECE = 8 * 1024
/** The most pieces that are read from a RAW file. They are spread over its data, as it tells how long these are. */
const MOST_PIECES = 32
/** How far a JPEG is read, which does not tell how long its data are. */
const FARTHEST = 1 << 20
/**
 * The bytes of noise, which cannot be compressed, that are enough for a print. No two exposures have so many in common.
 */
const ENOUGH = 2048
/**
 * Returns how much noise a piece of the picture has: its size when it is compressed. A white sky or a lens cap has
 * almost none, and looks the same in many photographs. In a RAW file, even darkness has enough, if only in the last
 * bits of each value.
 */
function noiseIn(piece: Buffer): number {
  const isUnfinished = piece.subarray(-NOTHING.length).equals(NOTHING) // the rest of a copy may still be missing
  return isUnfinished ? 0 : zstdCompressSync(piece).length - piece.length / 16
}
const NOTHING = Buffer.alloc(32)

/**
 * Reads pieces of the picture until they have enough noise, and returns their hash. Mostly, the first piece is enough.
 */
async function printOf(read: Read, parts: ByteRange[], rest: number): Promise<string> {
  const size = sizeOf(parts)
  const isJpeg = size === Number.POSITIVE_INFINITY
  const held: Buffer[] = []
  let noise = 0
  for (const { start, length } of placesIn(size)) {
    const data = await readFrom(read, parts, start, length)
    const end = isJpeg ? data.indexOf(END_OF_JPEG) : -1
    const picture = end < 0 ? data : data.subarray(0, end)
    for (let at = 0; at < picture.length; at += PIECE) {
      const piece = picture.subarray(at, at + PIECE)
      if (piece.length < PIECE && end < 0) return '' // the file may still be being copied
      const found = noiseIn(piece)
      if (found <= 0) continue
      held.push(piece)
      noise += found
      if (noise < ENOUGH) continue
      const isWhole = !isJpeg || end >= 0
      const later = isWhole ? picture.subarray(at + PIECE) : await readLater(read, parts, start + at + PIECE, rest)
      return later ? hash('sha256', Buffer.concat([...held, later]), 'base64url').slice(0, 22) : ''
    }
    if (picture.length < length) return ''
  }
  return ''
}

/**
 * Returns a piece from further inside a JPEG, or the whole rest of a small one, because all photographs from a photo
 * booth begin with the same border. Returns undefined while the file is still being copied.
 */
async function readLater(read: Read, parts: ByteRange[], from: number, rest: number): Promise<Buffer | undefined> {
  // In a small file, that piece could come after the picture: in a preview, or in data that another program has added.
  if (rest > 2 * MB) {
    const piece = await readFrom(read, parts, from + LATER, PIECE)
    return noiseIn(piece) > 0 ? piece : undefined
  }
  const picture = await readFrom(read, parts, from, LATER + PIECE)
  const end = picture.indexOf(END_OF_JPEG)
  if (end >= 0) return picture.subarray(0, end)
  return picture.length === LATER + PIECE && noiseIn(picture.subarray(LATER)) > 0 ? picture.subarray(LATER) : undefined
}
const MB = 1 << 20
const LATER = 256 * 1024
const END_OF_JPEG = Buffer.from('ffd9', 'hex')

function placesIn(size: number): ByteRange[] {
  const places: ByteRange[] = []
  if (size === Number.POSITIVE_INFINITY) {
    for (let start = 0; start < FARTHEST; start += places.at(-1)!.length)
      places.push({ start, length: Math.max(PIECE, start) })
    return places
  }
  // The first rows of a sensor may be covered, and what a camera writes before them is always the same.
  const step = Math.floor(size / MOST_PIECES)
  const [first, apart] = step > PIECE ? [step, step] : [0, PIECE]
  for (let start = first; start + PIECE <= size; start += apart) places.push({ start, length: PIECE })
  return places
}

/** Reads from the parts as if they followed each other. Programs that save a file again may move them. */
async function readFrom(read: Read, parts: ByteRange[], from: number, length: number): Promise<Buffer> {
  const found: Buffer[] = []
  let [skipped, missing] = [from, length]
  for (const part of parts) {
    if (!missing) break
    if (skipped < part.length) {
      const wanted = Math.min(missing, part.length - skipped)
      const data = await read(part.start + skipped, wanted)
      found.push(data)
      if (data.length < wanted) break
      missing -= wanted
    }
    skipped = Math.max(0, skipped - part.length)
  }
  return found.length === 1 ? found[0]! : Buffer.concat(found)
}

/** Limits how often and where a file is read, because damaged files can point anywhere, and in circles. */
function bounded(read: Read, size: number): Read {
  let left = MOST_READS
  return (position, length) =>
    position < size && left-- > 0 ? read(position, Math.min(length, size - position, FARTHEST)) : Buffer.alloc(0)
}
const MOST_READS = 3000
