import { execFile } from 'node:child_process'
import { createHash } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { createWriteStream, existsSync } from 'node:fs'
import { mkdir, readdir, readFile, rename, rm } from 'node:fs/promises'
import path from 'node:path'
import { pipeline } from 'node:stream/promises'
import { promisify } from 'node:util'
import lte from 'semver/functions/lte.js'
import valid from 'semver/functions/valid.js'
import type { UpdateFeed } from '../../platform/cloud/contract.ts'
import { version as runningVersion } from './environment.ts'
import { letUpdateQuit } from './quit.ts'
import { runtime } from './runtime.ts'
import { refusedName, versionsFolder } from './versions.ts'

const PATIENCE = 30_000

interface UpdateEvents {
  /** The feed holds another version than the running one; whether it is newer is for others to say. */
  'update-available': [offer: { version: string }]
  'download-progress': [progress: { percent: number }]
  'update-downloaded': [offer: { version: string }]
  error: [error: Error]
}

/**
 * Reads the feed, downloads a version and takes it at the next start. What arrives is compared with the feed's checksum
 * before anything is done with it, and unpacked beside the running version, which stays as it is.
 */
class UpdateClient extends EventEmitter<UpdateEvents> {
  /** Where the feeds lie, and which of them is ours. */
  feed = { url: '', channel: 'latest' }
  #offer: UpdateFeed | undefined

  async checkForUpdates(): Promise<{ version: string } | undefined> {
    try {
      const offer = await this.#readFeed()
      this.#offer = offer
      if (offer.version !== runningVersion && !existsSync(place(refusedName(offer.version))))
        this.emit('update-available', offer)
      return offer
    } catch (error) {
      this.emit('error', error as Error)
    }
  }

  /** Ends with "update-downloaded" or "error". */
  async downloadUpdate(): Promise<void> {
    const offer = this.#offer
    if (!offer) throw new Error('There is no update to download')
    try {
      if (!isComplete(offer.version)) await this.#fetchUpdate(offer)
      this.emit('update-downloaded', offer)
    } catch (error) {
      this.emit('error', error as Error)
    }
  }

  async quitAndInstall(): Promise<void> {
    const version = this.#offer?.version
    if (!version || !isComplete(version)) throw new Error('There is no downloaded update')
    if (existsSync(ready(version))) await rename(ready(version), place(version))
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

  async #fetchUpdate({ version, files: [file] }: UpdateFeed): Promise<void> {
    if (!file) throw new Error(`The update feed has no file for ${version}`)
    await mkdir(versionsFolder, { recursive: true })
    await removeLeftovers()
    const archive = place(`${version}.download`)
    const unpacked = place(`${version}.unpacked`)
    try {
      await this.#download(this.#address(file.url), file, archive)
      await mkdir(unpacked)
      await promisify(execFile)('tar', ['-xf', archive, '-C', unpacked])
      const { version: content } = JSON.parse(await readFile(path.join(unpacked, 'package.json'), 'utf8'))
      if (content !== version) throw new Error(`The update for ${version} holds ${content}`)
      await rename(unpacked, ready(version))
    } finally {
      for (const left of [archive, unpacked]) await rm(left, { recursive: true, force: true })
    }
  }

  async #download(address: URL, { sha512, size }: UpdateFeed['files'][number], archive: string): Promise<void> {
    const response = await fetch(address)
    if (!response.ok || !response.body) throw new Error(`The update could not be downloaded: ${response.status}`)
    const hash = createHash('sha512')
    let received = 0
    let told = 0
    const watch = async function* (this: UpdateClient, chunks: AsyncIterable<Uint8Array>) {
      for await (const chunk of chunks) {
        hash.update(chunk)
        received += chunk.length
        if (received > size) break // not what the feed tells of
        const percent = Math.floor((received / size) * 10) * 10
        if (percent > told) this.emit('download-progress', { percent: (told = percent) })
        yield chunk
      }
    }.bind(this)
    await pipeline(response.body, watch, createWriteStream(archive))
    if (hash.digest('base64') !== sha512) throw new Error('The downloaded update is damaged')
  }

  /** Only over a connection that nobody can change on the way. */
  #address(name: string): URL {
    const address = new URL(name, `${this.feed.url}/`)
    const isHere = address.protocol === 'http:' && ['127.0.0.1', 'localhost'].includes(address.hostname)
    if (address.protocol !== 'https:' && !isHere) throw new Error(`Updates are not taken from ${address.origin}`)
    return address
  }
}

export const updateClient = new UpdateClient()

const place = (name: string) => path.join(versionsFolder, name)
/** Complete and checked, but not taken at a start before the user agrees. */
const ready = (version: string) => place(`${version}.ready`)
const isComplete = (version: string) => existsSync(ready(version)) || existsSync(place(version))

/** Of earlier downloads and versions; only the running one and those put aside stay. */
async function removeLeftovers(): Promise<void> {
  for (const name of await readdir(versionsFolder)) {
    const isOlder = valid(name) && lte(name, runningVersion) && name !== runningVersion
    if (isOlder || /\.(download|unpacked|ready)$/.test(name)) await rm(place(name), { recursive: true, force: true })
  }
}
