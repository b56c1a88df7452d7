import { randomUUID } from 'node:crypto'
import { createReadStream, mkdirSync, rmSync } from 'node:fs'
import { open, rm } from 'node:fs/promises'
import { join } from 'node:path'

/**
 * Documents of tens of megabytes go between pages and the processes beside the engine as files: read here, they would hold
 * up all other answers.
 */
export class Exchange {
  #folder: string

  constructor(folder: string) {
    this.#folder = folder
    rmSync(folder, { recursive: true, force: true }) // what an end of the engine left
    mkdirSync(folder, { mode: 0o700 })
  }

  file(): string {
    return join(this.#folder, randomUUID())
  }

  /** Gives the file that holds it. */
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

  /** Its content, once. */
  async *take(file: string): AsyncGenerator<Buffer> {
    try {
      yield* createReadStream(file, { highWaterMark: 256 * 1024 })
    } finally {
      await rm(file, { force: true })
    }
  }
}
