// A photograph is recognised by its print, a hash of a few kB of its picture, wherever its file is and whatever its
// name. Every exposure has its own noise, and programs that write into a file keep the picture's data, though they may
// move them. `pictures/read/data.ts` finds these data in each kind of file. The few pictures without a print are
// recognised by size and time.
import { hash } from 'node:crypto'
import { zstdCompressSync } from 'node:zlib'
import { open } from '../../disk.ts'
import { findData } from '../pictures/read/data.ts'
import { type Read, readerOf } from '../pictures/read/reader.ts'
import type { ByteRange } from '../pictures/types.ts'
import type { Note } from './notes.ts'

/**
 * Returns the print of a file, and its size and times at the moment when the print was read. Times are not rounded yet.
 * Throws, as `open` does, if the file is missing or locked.
 */
export async function readPrint(path: string): Promise<Note> {
  await using file = await open(path)
  const { size, mtimeMs, ctimeMs } = await file.stat() // before reading, so that later changes have another time
  const read = readerOf(file)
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

const PIECE = 8 * 1024
/** Pieces are tried at up to so many places, which are spread over the data of a RAW file. */
const PLACES = 32
/** The distance of these places in a JPEG, which does not tell how long its data are. */
const STEP_IN_JPEG = 256 * 1024
/** The picture of such a JPEG is longer than one step, even if previews or data of other programs follow it. */
const LARGE_JPEG = 2 << 20

/**
 * Returns the hash of the first piece that has noise. The data's beginning does not count: cameras always write the same
 * there, and all photographs from a photo booth have the same border. Of a small JPEG, the whole picture counts.
 */
async function printOf(read: Read, parts: ByteRange[], rest: number): Promise<string> {
  const isJpeg = parts[0]!.length === Number.POSITIVE_INFINITY
  if (isJpeg && rest < LARGE_JPEG) {
    const data = await read(parts[0]!.start, STEP_IN_JPEG + PIECE)
    const end = data.indexOf(END_OF_JPEG)
    if (end >= 0) return hashOf(data.subarray(0, end))
  }
  for (let place = 1; place < PLACES; place++) {
    const { start, length } = parts[Math.floor((parts.length * place) / PLACES)]!
    const from = isJpeg ? STEP_IN_JPEG * place : Math.floor((length * place) / PLACES)
    const wanted = Math.min(PIECE, length - from)
    const piece = await read(start + from, wanted)
    if (piece.length < wanted) return '' // the file may still be being copied
    const isUnfinished = piece.subarray(-NOTHING.length).equals(NOTHING) // some copies have their full size at once
    const print = isUnfinished ? '' : hashOf(piece)
    if (print) return print
  }
  return ''
}
const END_OF_JPEG = Buffer.from('ffd9', 'hex')
const NOTHING = Buffer.alloc(32)

/**
 * Returns '' for data without noise, which cannot be compressed. A white sky or a lens cap has almost none, and looks
 * the same in many photographs. In a RAW file, even darkness has enough, if only in the last bits of each value.
 */
function hashOf(data: Buffer): string {
  return zstdCompressSync(data).length < ENOUGH ? '' : hash('sha256', data, 'base64url').slice(0, 22)
}
/** No two exposures have so many bytes of noise in common. */
const ENOUGH = 1024
