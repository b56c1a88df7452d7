import { randomUUID } from 'node:crypto'
import { createReadStream, mkdirSync, rmSync } from 'node:fs'
import { open, rm } from 'node:fs/promises'
import { join } from 'node:path'

/**
 * Passes documents of tens of megabytes as files between pages and the processes beside the engine. Reading them here
 * would delay all other answers.
 */
export class Exchange {
  #folder: string

  constructor(folder: string) {
    this.#folder = folder
    rmSync(folder, { recursive: true, force: true }) // left by an engine that was ended
    mkdirSync(folder, { mode: 0o700 })
  }

  file(): string {
    return join(this.#folder, randomUUID())
  }

  /** Writes the document to a file and returns its path. */
  async keep(parts: AsyncIterable<Buffer>): Promise<string> {
    const file = this.file()
    const handle = await open(file, 'wx')
    try {
      for await (const part of parts) await handle.appendFile(part)
      return file
    } catch (error) {
      await rm(file)
      throw error
    } finally {
      await handle.close()
    }
  }

  /** Yields the content of the file and deletes it. */
  async *take(file: string): AsyncGenerator<Buffer> {
    try {
      yield* createReadStream(file, { highWaterMark: 256 * 1024 })
    } finally {
      await rm(file, { force: true })
    }
  }
}
