import type { FileHandle } from 'node:fs/promises'

/** Reads bytes from a file. At its end there may be fewer than asked for. */
export type Read = (position: number, length: number) => Promise<Buffer> | Buffer

/** Returns a reader for a file. Heads are read in many small steps, so each read also fetches what comes next. */
export function readerOf(handle: FileHandle): Read {
  let [start, held] = [0, Buffer.alloc(0)]
  return async (position, length) => {
    const isHeld = position >= start && position + length <= start + held.length
    if (!isHeld) {
      const data = Buffer.allocUnsafe(Math.max(length, position ? AHEAD : HEAD))
      const { bytesRead } = await handle.read(data, 0, data.length, position)
      ;[start, held] = [position, data.subarray(0, bytesRead)]
    }
    return held.subarray(position - start, position - start + length)
  }
}
const HEAD = 64 * 1024
const AHEAD = 8 * 1024
