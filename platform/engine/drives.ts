import { readdir, readFile, stat } from 'node:fs/promises'
import { basename, join, sep } from 'node:path'
import * as system from 'systeminformation'
import type { DriveAttributes, DriveResource } from './contract.ts'
import type { Events } from './events.ts'

const LOOK_EVERY = 1000

/** Disks and memory cards that are mounted now, and word of those that come and go. */
export class Drives {
  #events: Events
  #known: Promise<DriveResource[]> | undefined
  #traces = ''
  #next: NodeJS.Timeout | undefined
  /** Pretended ones, for tests. */
  #added: DriveResource[] = []

  constructor(events: Events) {
    this.#events = events
  }

  async list(): Promise<DriveResource[]> {
    this.#known ??= findDrives()
    const found = await this.#known.catch(error => {
      console.warn('The drives cannot be listed:', error)
      return []
    })
    return [...found, ...this.#added]
  }

  /** The drive that holds a file or folder. */
  async holding(path: string): Promise<DriveResource | undefined> {
    const inside = ({ attributes: { mount_point } }: DriveResource) =>
      path === mount_point || path.startsWith(mount_point.endsWith(sep) ? mount_point : mount_point + sep)
    return (await this.list())
      .filter(inside)
      .sort((a, b) => b.attributes.mount_point.length - a.attributes.mount_point.length)[0]
  }

  watch(): void {
    const look = async () => {
      const traces = await tracesOfMounts().catch(() => this.#traces)
      if (traces !== this.#traces) {
        const first = !this.#traces
        this.#traces = traces
        await this.#change(() => (this.#known = undefined), first)
      }
      this.#next = setTimeout(look, LOOK_EVERY)
    }
    void look()
  }
  close(): void {
    clearTimeout(this.#next)
  }

  async pretend(drives: DriveResource[]): Promise<void> {
    await this.#change(() => (this.#added = drives))
  }

  async #change(change: () => void, silently = false): Promise<void> {
    const before = await this.list()
    change()
    const after = await this.list()
    if (silently) return
    const without = (among: DriveResource[], others: DriveResource[]) =>
      among.filter(({ id }) => !others.some(other => other.id === id))
    for (const drive of without(before, after)) this.#events.send('drive_unmounted', { data: asMount(drive) })
    for (const drive of without(after, before)) this.#events.send('drive_mounted', { data: asMount(drive) })
  }
}

function asMount({ attributes: { drive_type, mount_point, name } }: DriveResource) {
  return { type: drive_type, id: mount_point, attributes: { volume_name: name } }
}

/** A text that changes when a drive comes or goes: cheap enough to be read every second. */
async function tracesOfMounts(): Promise<string> {
  if (process.platform === 'linux') return await readFile('/proc/self/mounts', 'utf8')
  if (process.platform === 'darwin') return (await readdir('/Volumes')).join()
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

async function findDrives(): Promise<DriveResource[]> {
  const [devices, spaces] = await Promise.all([system.blockDevices(), system.fsSize()])
  const real = spaces.filter(({ fs, mount }) => mount && (/^(\/dev\/|[A-Z]:)/i.test(fs) || isNetwork(fs)))
  return await Promise.all(
    real.map(async ({ fs, mount, size, available }): Promise<DriveResource> => {
      const device = devices.find(({ mount: at }) => at && slashless(at) === slashless(mount))
      const mount_point = /^[A-Z]:$/i.test(mount) ? `${mount}\\` : mount
      const removable = !!device?.removable || /usb|thunderbolt|firewire|sd|mmc/i.test(device?.protocol ?? '')
      const internal = !removable && !isNetwork(fs)
      const name = device?.label || basename(mount_point) || mount_point
      const identity = device?.uuid || `${fs} ${mount_point}`
      return {
        type: 'drive',
        id: identity,
        attributes: {
          internal,
          protocol: device?.protocol || (isNetwork(fs) ? 'Network' : ''),
          vendor: '',
          model: device?.model ?? '',
          capacity: size,
          available_space: available,
          media_uuid: identity,
          volume_uuid: identity,
          drive_type: await typeOf(mount_point, removable, device?.physical),
          mount_point,
          mount_name: basename(mount_point) || mount_point,
          name,
        },
      }
    }),
  )
}

/** A card is what a camera has written on. */
async function typeOf(mount: string, removable: boolean, physical?: string): Promise<DriveAttributes['drive_type']> {
  if (removable && (await stat(join(mount, 'DCIM')).catch(() => undefined))?.isDirectory()) return 'DigitalCard'
  return physical === 'HDD' ? 'HardDisk' : 'SolidState'
}

function isNetwork(fs: string): boolean {
  return /^(\/\/|\\\\|[^/\\]+:\/)/.test(fs) && !/^[A-Z]:/i.test(fs)
}
function slashless(path: string): string {
  return path.replace(/[/\\]$/, '')
}
