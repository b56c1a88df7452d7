import type { FileHandle } from 'node:fs/promises'

/** Reads bytes from a file. At its end there may be fewer than asked for. */
export type Read = (position: number, length: number) => Promise<Buffer> | Buffer

/** Returns a reader for a file. Heads are read in many small steps, so its beginning is fetched only once. */
export function readerOf(handle: FileHandle): Read {
  const readFrom = async (position: number, length: number) => {
    const data = Buffer.allocUnsafe(length)
    const { bytesRead } = await handle.read(data, 0, length, position)
    return data.subarray(0, bytesRead)
  }
  let start: Promise<Buffer> | undefined
  return async (position, length) => {
    if (position + length > START) return readFrom(position, length)
    start ??= readFrom(0, START)
    return (await start).subarray(position, position + length)
  }
}
const START = 64 * 1024
