import { execFile } from 'node:child_process'
import { createHash, createPublicKey, verify } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { createReadStream, createWriteStream, existsSync } from 'node:fs'
import { mkdir, mkdtemp, readdir, readFile, rename, rm, statfs } from 'node:fs/promises'
import path from 'node:path'
import { pipeline } from 'node:stream/promises'
import { setImmediate } from 'node:timers/promises'
import { promisify } from 'node:util'
import lt from 'semver/functions/lt.js'
import valid from 'semver/functions/valid.js'
import { type UpdateFeed, updateToSign } from '../../../platform/cloud/contract.ts'
import { version as runningVersion } from '../environment.ts'
import { letUpdateQuit } from '../quit.ts'
import { runtime } from '../runtime.ts'
import { isInUse, refusedName, versionsFolder } from '../versions.ts'

const PATIENCE = 30_000

interface UpdateEvents {
  /** The feed offers another version than the running one. The listener decides whether it is newer. */
  'update-available': [offer: { version: string }]
  'download-progress': [progress: { percent: number }]
  'update-downloaded': [offer: { version: string }]
  error: [error: Error]
}

/**
 * Reads the feed, downloads a version and installs it for the next start. An attacker on the server could offer
 * anything, so only versions that the maker has signed are downloaded. The download is compared with the signed
 * checksum before anything else is done with it. It is unpacked beside the running version, which stays unchanged.
 */
class UpdateClient extends EventEmitter<UpdateEvents> {
  /** The address of the feeds, the name of ours, and the public key of its signer. */
  feed = { url: '', channel: 'latest', key: '' }
  #offer: UpdateFeed | undefined
  #downloading: Promise<void> | undefined
  /** The downloaded version. The feed may offer a newer one by now. */
  #downloaded: string | undefined

  /**
   * Returns the feed's offer, if it can be read. A version that was put aside because it did not start is not offered.
   */
  async checkForUpdates(): Promise<{ version: string; isPutAside?: boolean } | undefined> {
    try {
      const offer = await this.#readFeed()
      if (existsSync(place(refusedName(offer.version)))) return { version: offer.version, isPutAside: true }
      this.#offer = offer
      if (offer.version !== runningVersion) this.emit('update-available', offer)
      return offer
    } catch (error) {
      this.emit('error', error as Error)
    }
  }

  /** Ends with "update-downloaded" or "error", but only after the caller has continued. One download runs at a time. */
  downloadUpdate(): Promise<void> {
    this.#downloading ??= this.#fetchOffer().finally(() => {
      this.#downloading = undefined
    })
    return this.#downloading
  }

  /** Calls `beforeQuit` when nothing can fail any more. */
  async quitAndInstall(beforeQuit = async () => {}): Promise<void> {
    const version = this.#downloaded
    if (!version || !isComplete(version)) throw new Error('There is no downloaded update')
    if (existsSync(ready(version))) await rename(ready(version), place(version))
    await beforeQuit()
    letUpdateQuit()
    runtime.relaunch()
    runtime.quit()
  }

  async #readFeed(): Promise<UpdateFeed> {
    const address = this.#address(`${this.feed.channel}${process.platform === 'darwin' ? '-mac' : ''}.yml`)
    const response = await fetch(address, { signal: AbortSignal.timeout(PATIENCE) })
    if (!response.ok) throw new Error(`The update feed answered ${response.status}`)
    const offer = (await response.json()) as UpdateFeed
    const version = valid(offer.version)
    if (!version) throw new Error(`The update feed offers "${offer.version}", which is no version`)
    return { ...offer, version }
  }

  async #fetchOffer(): Promise<void> {
    const offer = this.#offer
    if (!offer) throw new Error('There is no update to download')
    await setImmediate() // an earlier run may have downloaded it, and the caller has to continue first
    try {
      if (!isComplete(offer.version)) await this.#fetchUpdate(offer)
      this.#downloaded = offer.version
      this.emit('update-downloaded', offer)
    } catch (error) {
      this.emit('error', error as Error)
    }
  }

  async #fetchUpdate({ version, files: [file] }: UpdateFeed): Promise<void> {
    if (!file) throw new Error(`The update feed has no file for ${version}`)
    if (!this.#isSigned(version, file)) throw new Error('The update is not signed by its maker')
    await mkdir(versionsFolder, { recursive: true })
    await removeLeftovers()
    await expectFreeSpace(file.size)
    const work = await mkdtemp(place(`${version}.part-`))
    try {
      const archive = path.join(work, 'archive')
      const unpacked = path.join(work, 'unpacked')
      await this.#download(this.#address(file.url), file.size, archive)
      if ((await checksum(archive)) !== file.sha512) throw new Error('The downloaded update is damaged')
      await mkdir(unpacked)
      // some versions of tar take "C:" for a host
      await promisify(execFile)('tar', ['-xf', 'archive', '-C', 'unpacked'], { cwd: work })
      const { version: content } = JSON.parse(await readFile(path.join(unpacked, 'package.json'), 'utf8'))
      if (content !== version) throw new Error(`The update for ${version} holds ${content}`)
      await rename(unpacked, ready(version))
    } finally {
      await rm(work, { recursive: true, force: true })
    }
  }

  #isSigned(version: string, { sha512, signature = '' }: UpdateFeed['files'][number]): boolean {
    if (!this.feed.key) return false
    const key = createPublicKey({ key: Buffer.from(this.feed.key, 'base64'), type: 'spki', format: 'der' })
    return verify(null, updateToSign(version, sha512), key, Buffer.from(signature, 'base64'))
  }

  async #download(address: URL, size: number, archive: string): Promise<void> {
    const response = await fetch(address)
    if (!response.ok || !response.body) throw new Error(`The update could not be downloaded: ${response.status}`)
    const tell = (percent: number) => this.emit('download-progress', { percent })
    let received = 0
    let lastPercent = 0
    await pipeline(
      response.body,
      async function* (chunks: AsyncIterable<Uint8Array>) {
        for await (const chunk of chunks) {
          received += chunk.length
          if (received > size) throw new Error('The update is larger than its feed says')
          const percent = Math.floor((received / size) * 10) * 10
          if (percent > lastPercent) tell((lastPercent = percent))
          yield chunk
        }
      },
      createWriteStream(archive),
    )
  }

  /** Allows only connections that nobody can change on the way. */
  #address(name: string): URL {
    const address = new URL(name, `${this.feed.url}/`)
    const isHere = address.protocol === 'http:' && ['127.0.0.1', 'localhost'].includes(address.hostname)
    if (address.protocol !== 'https:' && !isHere) throw new Error(`Updates are not taken from ${address.origin}`)
    return address
  }
}

export const updateClient = new UpdateClient()

const place = (name: string) => path.join(versionsFolder, name)
/** The folder of an update that is complete and checked, but not used at startup until the user agrees. */
const ready = (version: string) => place(`${version}.ready`)
const isComplete = (version: string) => existsSync(ready(version)) || existsSync(place(version))

/** Reads the file back from disk, where it may differ from what the network delivered. */
async function checksum(file: string): Promise<string> {
  const hash = createHash('sha512')
  await pipeline(createReadStream(file), hash)
  return hash.digest('base64')
}

/** An unpacked program takes about three times the space of its archive. */
const UNPACKED = 3
/** Space that stays free for the photographer's work, such as the previews of a wedding. */
const LEFT_FOR_WORK = 4 * 1024 ** 3

/** Fails if the update would take space that the photographer needs. Updates can wait. */
async function expectFreeSpace(archive: number): Promise<void> {
  const { bavail, blocks, bsize } = await statfs(versionsFolder)
  const needed = archive * (1 + UNPACKED) + LEFT_FOR_WORK
  if (blocks && bavail * bsize < needed) throw new Error('There is too little room on the disk for the update')
}

/** Removes earlier downloads and versions, except those that are running or were put aside. */
async function removeLeftovers(): Promise<void> {
  for (const name of await readdir(versionsFolder)) {
    const isOlder = valid(name) && lt(name, runningVersion) && !isInUse(name)
    if (isOlder || /\.(ready$|part-)/.test(name)) await rm(place(name), { recursive: true, force: true })
  }
}
