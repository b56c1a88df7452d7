import { randomBytes } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { mkdir, readdir, rename, rm } from 'node:fs/promises'
import type { IncomingMessage } from 'node:http'
import { join } from 'node:path'
import { Transform } from 'node:stream'
import { pipeline } from 'node:stream/promises'

export type SupportPacks = ReturnType<typeof createSupportPacks>

const ADDRESS_HOLDS_MS = 15 * 60_000
/** Other users of the machine can reach this port, too. The limits keep all packs to a small part of the disk. */
const LARGEST_PACK = 64 * 1024 * 1024
const PACKS_KEPT = 10
const LONGEST_UPLOAD_MS = 60_000

export const supportPacksIn = (dataFolder: string) => join(dataFolder, 'support-packs')

/** Receives the packs that the application uploads, and keeps the newest ones. */
export function createSupportPacks(dataFolder: string, ownAddress: () => string) {
  const folder = supportPacksIn(dataFolder)
  const expected = new Map<string, { name: string; until: number }>()
  let former: Promise<unknown> = Promise.resolve()

  return {
    /** Creates an upload address. It grants access by itself: it cannot be guessed and accepts one upload. */
    createAddress(name: string): string {
      for (const [secret, { until }] of expected) if (until < Date.now()) expected.delete(secret)
      const secret = randomBytes(24).toString('base64url')
      expected.set(secret, { name, until: Date.now() + ADDRESS_HOLDS_MS })
      return `${ownAddress()}/uploads/${secret}?name=${encodeURIComponent(name)}`
    },

    /**
     * Stores an upload and returns the status to answer. Receives one pack after another and keeps only complete ones.
     */
    async receive(secret: string, request: IncomingMessage): Promise<number> {
      const upload = expected.get(secret)
      expected.delete(secret)
      if (!upload || upload.until < Date.now()) return 403
      const received = former.then(() => keep(upload.name, request))
      former = received.catch(() => {})
      return await received
    },
  }

  async function keep(name: string, request: IncomingMessage): Promise<number> {
    await mkdir(folder, { recursive: true })
    const part = join(folder, `${randomBytes(8).toString('hex')}.part`)
    try {
      const signal = AbortSignal.timeout(LONGEST_UPLOAD_MS)
      await pipeline(request, limit(LARGEST_PACK), createWriteStream(part, { mode: 0o600 }), { signal })
      await rename(part, join(folder, fileName(name)))
    } catch (error) {
      await rm(part, { force: true })
      if (error === tooLarge) return 413
      throw error
    }
    const packs = (await readdir(folder)).filter(name => name.endsWith('.zip')).sort()
    for (const old of packs.slice(0, -PACKS_KEPT)) await rm(join(folder, old), { force: true })
    return 200
  }
}

/**
 * Returns a file name that sorts by time. The given name is only a hint for people, and cannot lead out of the folder.
 */
export const fileName = (name: string) =>
  `${new Date().toISOString().replace(/\W/g, '')}-${name.replace(/[^a-z0-9]+/gi, '-').slice(0, 100)}.zip`

const tooLarge = new Error('The support pack is too large')

function limit(bytes: number): Transform {
  let seen = 0
  return new Transform({
    transform(chunk, _, done) {
      seen += chunk.length
      done(seen > bytes ? tooLarge : null, chunk)
    },
  })
}
