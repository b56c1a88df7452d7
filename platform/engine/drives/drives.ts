import { readdir, readFile, stat } from 'node:fs/promises'
import { sep } from 'node:path'
import { composed } from '../../disk.ts'
import type { DriveResource } from '../contract.ts'
import type { Events } from '../events.ts'

/** Disks and memory cards that are mounted now, and word of those that come and go. */
export class Drives {
  #events: Events
  #find: () => Promise<DriveResource[]>
  #last: DriveResource[] | undefined
  /** Those that everybody has heard of: others ask for the drives, too, and may be faster than the watch. */
  #told: DriveResource[] | undefined
  #found: DriveResource[] = []
  #isSure = true
  /** Many may ask at once. */
  #first: Promise<DriveResource[]> | undefined
  #traces = ''
  /** Pretended ones, for tests. */
  #added: DriveResource[] = []

  /** Told whenever some come or go. */
  changed = () => {}

  /** `find` may take long: it works beside this thread. */
  constructor(events: Events, find: () => Promise<DriveResource[]>) {
    this.#events = events
    this.#find = find
  }

  async list(): Promise<DriveResource[]> {
    const found = await this.#find().catch(error => {
      console.warn('The drives cannot be listed:', error)
      return []
    })
    // A machine that had drives has some still: the system could not say, as can be while one of them goes.
    this.#isSure = found.length > 0 || !this.#found.length
    if (this.#isSure) this.#found = found
    return (this.#last = [...this.#found, ...this.#added])
  }

  /** The drive that holds a file or folder. Its free space may have changed since. */
  async holding(path: string): Promise<DriveResource | undefined> {
    const place = composed(path) // names of disks too have accents
    const inside = ({ attributes }: DriveResource) => {
      const mount_point = composed(attributes.mount_point)
      return place === mount_point || place.startsWith(mount_point.endsWith(sep) ? mount_point : mount_point + sep)
    }
    return (await this.#mounted())
      .filter(inside)
      .sort((a, b) => b.attributes.mount_point.length - a.attributes.mount_point.length)[0]
  }
  async withId(id: string): Promise<DriveResource | undefined> {
    return (await this.#mounted()).find(drive => drive.id === id)
  }
  async #mounted(): Promise<DriveResource[]> {
    return this.#last ?? (await (this.#first ??= this.list()))
  }

  watch(): void {
    const look = async () => {
      const traces = await tracesOfMounts().catch(() => this.#traces)
      if (traces !== this.#traces) await this.#tellChanges()
      if (this.#isSure) this.#traces = traces
      setTimeout(look, this.#isSure ? 1000 : 10_000)
    }
    void look()
  }

  async pretend(drives: DriveResource[]): Promise<void> {
    this.#told ??= await this.list()
    this.#added = drives
    await this.#tellChanges()
  }

  async #tellChanges(): Promise<void> {
    const before = this.#told
    const after = (this.#told = await this.list())
    this.changed()
    if (!before) return // the first look
    const without = (among: DriveResource[], others: DriveResource[]) =>
      among.filter(drive => !others.some(other => other.id === drive.id && mountOf(other) === mountOf(drive)))
    for (const drive of without(before, after)) this.#events.send('drive_unmounted', { data: asMount(drive) })
    for (const drive of without(after, before)) this.#events.send('drive_mounted', { data: asMount(drive) })
  }
}

const mountOf = ({ attributes }: DriveResource) => attributes.mount_point

function asMount({ attributes: { drive_type, mount_point, name } }: DriveResource) {
  return { type: drive_type, id: mount_point, attributes: { type: drive_type, volume_name: name } }
}

/** A text that changes when a drive comes or goes: cheap enough to be read every second. */
async function tracesOfMounts(): Promise<string> {
  if (process.platform === 'linux') return await readFile('/proc/self/mounts', 'utf8')
  if (process.platform === 'darwin') return await volumesOfMac()
  const letters = [...'CDEFGHIJKLMNOPQRSTUVWXYZ'].map(letter => `${letter}:\\`)
  const there = await Promise.all(
    letters.map(letter =>
      stat(letter).then(
        () => letter,
        () => '',
      ),
    ),
  )
  return there.join('')
}

/** Their folders come a moment before the drives that are mounted into them. */
async function volumesOfMac(): Promise<string> {
  const diskOf = (name: string) =>
    stat(`/Volumes/${name}`).then(
      ({ dev }) => dev,
      () => '',
    )
  return (await Promise.all((await readdir('/Volumes')).map(async name => `${name}/${await diskOf(name)}`))).join()
}
