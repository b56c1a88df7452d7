// A photograph is known by its picture: every exposure has its own noise, and programs that write into a file leave that.
import { hash } from 'node:crypto'
import type { FileHandle } from 'node:fs/promises'
import { deflateRawSync } from 'node:zlib'
import { open, stat } from '../../disk.ts'
import { findData } from '../pictures/read/data.ts'
import type { Read } from '../pictures/read/jpeg.ts'
import type { ByteRange } from '../pictures/types.ts'

/** What the opened file told while its print was read: never facts from an earlier look. Milliseconds, as `stat` has them. */
export interface FileLook {
  size: number
  mtimeMs: number
  ctimeMs: number
  /** '' where the picture has none. */
  print: string
}

/**
 * Throws as `open` does where the file is gone or refused. Reads nothing of a file whose data lie in a cloud only: then
 * `print` is undefined.
 */
export async function lookInto(path: string): Promise<Omit<FileLook, 'print'> & { print: string | undefined }> {
  if (MAY_LIE_IN_CLOUD) {
    const { size, mtimeMs, ctimeMs, blocks } = await stat(path)
    if (size > SMALL && blocks === 0) return { size, mtimeMs, ctimeMs, print: undefined }
  }
  await using file = await open(path)
  const { size, mtimeMs, ctimeMs } = await file.stat()
  return { size, mtimeMs, ctimeMs, print: await readPrint(readerOf(file)) }
}

/** Some disks of Linux never tell how much room a file takes, and no cloud keeps files back there. */
const MAY_LIE_IN_CLOUD = process.platform !== 'linux'
/** Windows keeps the smallest files in its list of files, where they take no room of their own. */
const SMALL = 4096

const PIECE = 8192
const MOST_PIECES = 32
/** Of what cannot be packed: less is no noise, but a white sky. */
const NOISE = 2048
const MOST_READS = 500

async function readPrint(read: Read): Promise<string> {
  const parts = await findData(read)
  const size = parts.reduce((sum, { length }) => sum + length, 0)
  // The first rows of a sensor may be covered, and say little.
  const step = size === Number.POSITIVE_INFINITY ? PIECE : Math.max(PIECE, Math.floor(size / MOST_PIECES))
  for (let at = step > PIECE ? step : 0, tries = 0; at < size && tries < MOST_PIECES; at += step, tries++) {
    const piece = await readPiece(read, parts, at)
    if (piece.length < PIECE) return ''
    if (deflateRawSync(piece, { level: 1 }).length >= NOISE) return hash('sha256', piece, 'base64url').slice(0, 22)
  }
  return ''
}

async function readPiece(read: Read, parts: ByteRange[], from: number): Promise<Buffer> {
  const found: Buffer[] = []
  let [skipped, missing] = [from, PIECE]
  for (const { start, length } of parts) {
    if (!missing) break
    if (skipped < length) {
      const data = await read(start + skipped, Math.min(missing, length - skipped))
      found.push(data)
      missing -= data.length
    }
    skipped = Math.max(0, skipped - length)
  }
  return Buffer.concat(found)
}

/** The beginning is read at once: most heads lie in it. */
function readerOf(file: FileHandle): Read {
  let left = MOST_READS
  const readFrom = async (position: number, length: number) => {
    if (!left--) return Buffer.alloc(0)
    const { buffer, bytesRead } = await file.read(Buffer.allocUnsafe(length), 0, length, position)
    return buffer.subarray(0, bytesRead)
  }
  let start: Promise<Buffer> | undefined
  return async (position, length) => {
    if (position + length > START) return await readFrom(position, length)
    start ??= readFrom(0, START)
    return (await start).subarray(position, position + length)
  }
}
const START = 64 * 1024
