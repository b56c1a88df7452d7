import type { FileHandle } from 'node:fs/promises'

/** Gives fewer bytes at the end of a file. */
export type Read = (position: number, length: number) => Promise<Buffer> | Buffer

/** Heads are read in many small steps: the file is asked once. */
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
