import { createHash } from 'node:crypto'
import { constants } from 'node:fs'
import type { FileHandle } from 'node:fs/promises'
import { dirname } from 'node:path'
import { open } from '../../../disk.ts'
import { beginPart, removePart, rename } from '../../../files.ts'
import { isSameFile } from '../../../stamp.ts'

const CHUNK = 4 * 1024 * 1024

/** The card cannot be read. The disk that is written to is fine. */
export class Unreadable extends Error {}
/** Another photograph has the name: all cards of a camera look alike. */
export class AnotherCard extends Error {}

export interface Original {
  size: number
  /** When the file was written, in milliseconds. */
  written: number
}

/**
 * Copies a file and returns the SHA-256 of its bytes. The copy gets its name only after it has been written completely,
 * read back from the disk and compared.
 */
export async function copyVerified(from: string, to: string, { size, written }: Original): Promise<string> {
  const part = beginPart(dirname(to))
  try {
    const hash = await writePart(from, part, size, written)
    if ((await hashOnDisk(part)) !== hash) throw new Error(`What was written of ${from} is not what was read`)
    await rename(part, to)
    return hash
  } finally {
    await removePart(part)
  }
}

async function writePart(from: string, part: string, size: number, written: number): Promise<string> {
  const source = await reading(open(from))
  try {
    const facts = await reading(source.stat())
    if (!isSameFile(facts, { size, mtimeMs: written })) throw new AnotherCard(from)
    const target = await open(part, 'wx')
    try {
      const hash = createHash('sha256')
      const buffer = takeBuffer()
      let length = 0
      try {
        for (;;) {
          const { bytesRead } = await reading(source.read(buffer, 0, CHUNK, length))
          if (!bytesRead) break
          hash.update(buffer.subarray(0, bytesRead))
          await writeAll(target, buffer.subarray(0, bytesRead), length)
          length += bytesRead
        }
      } finally {
        buffers.push(buffer)
      }
      if (length !== size) throw new Unreadable(`${from} ends after ${length} of ${size} bytes`)
      const time = new Date(written)
      await target.utimes(time, time)
      await target.sync()
      return hash.digest('hex')
    } finally {
      await target.close()
    }
  } finally {
    await source.close().catch(() => {}) // its card has gone
  }
}

async function reading<Result>(work: Promise<Result>): Promise<Result> {
  try {
    return await work
  } catch (error) {
    throw new Unreadable(String(error))
  }
}

async function writeAll(target: FileHandle, data: Uint8Array, start: number): Promise<void> {
  for (let done = 0; done < data.length; )
    done += (await target.write(data, done, data.length - done, start + done)).bytesWritten
}

const buffers: Uint8Array[] = []
/**
 * Returns a buffer that Linux can fill directly from the disk. Otherwise the bytes just written would come from memory,
 * and prove nothing about the disk.
 */
const takeBuffer = (): Uint8Array =>
  buffers.pop() ?? new Uint8Array(new WebAssembly.Memory({ initial: CHUNK / 65_536, maximum: CHUNK / 65_536 }).buffer)

export async function hashOnDisk(file: string): Promise<string> {
  const past = constants.O_DIRECT ?? 0 // bypasses the system's cache
  return await hashOf(file, past).catch(error => {
    if (past && (error as NodeJS.ErrnoException).code === 'EINVAL') return hashOf(file, 0) // not every drive can
    throw error
  })
}

async function hashOf(file: string, flags: number): Promise<string> {
  const handle = await open(file, constants.O_RDONLY | flags)
  const buffer = takeBuffer()
  try {
    const { size } = await handle.stat()
    const hash = createHash('sha256')
    for (let at = 0; at < size; ) {
      const { bytesRead } = await handle.read(buffer, 0, CHUNK, at)
      if (!bytesRead) break
      hash.update(buffer.subarray(0, bytesRead))
      at += bytesRead
    }
    return hash.digest('hex')
  } finally {
    buffers.push(buffer)
    await handle.close()
  }
}
