// What can be said about drives without asking them. One that sleeps or has lost its network may never answer.
import { lstatSync, readFileSync, readlinkSync } from 'node:fs'
import { homedir } from 'node:os'
import { dirname, resolve, win32 } from 'node:path'
import { inTurn } from '../turns.ts'

const answers = new Map<string, number>()

/**
 * Asks a drive about a file or folder, after it has answered all former questions. So a drive that hangs blocks a single
 * thread, and the others remain for the pictures of other drives.
 */
export function askDrive<Answer>(place: string, ask: () => Promise<Answer>): Promise<Answer> {
  const drive = driveOf(place) ?? place
  return inTurn(`drive ${drive}`, ask).finally(() => answers.set(drive, answersOf(place) + 1))
}
/** Returns how many questions a drive has answered. If the number stays the same, the drive may hang. */
export const answersOf = (place: string): number => answers.get(driveOf(place) ?? place) ?? 0

/**
 * Returns the mount point of the drive that a path leads to. Returns undefined for the computer's own disk, where any
 * folder of a Mac or a Windows computer may be a link to another drive.
 */
export function driveOf(place: string, links = 0): string | undefined {
  const mount = mountOf(place)
  if (mount !== '/' && mount !== mountOf(homedir())) return mount
  const target = links < MOST_LINKS ? behindLink(place) : undefined
  return target && driveOf(target, links + 1)
}
/** Links may lead to one another in a circle. */
const MOST_LINKS = 9

/**
 * Returns where the first link in a path leads, if there is one. Only Linux lists all mounts, so that no drive that hangs is
 * asked here.
 */
function behindLink(place: string): string | undefined {
  if (process.platform !== 'linux') return undefined
  const names = place.split('/')
  for (let count = 2; count <= names.length; count++) {
    const path = names.slice(0, count).join('/')
    try {
      if (!lstatSync(path).isSymbolicLink()) continue
      return resolve(dirname(path), readlinkSync(path), ...names.slice(count))
    } catch {
      return undefined // it has gone, or nobody may look there
    }
  }
  return undefined
}

function mountOf(place: string): string {
  if (process.platform === 'win32') return win32.parse(place).root.toLowerCase()
  if (process.platform === 'darwin') return /^\/Volumes\/[^/]+/.exec(place)?.[0] ?? '/'
  const around = mountsOfLinux().filter(mount => `${place}/`.startsWith(`${mount}/`))
  return around.reduce((one, other) => (other.length > one.length ? other : one), '/')
}

/** Returns what was read within the last second, because hundreds of shoots may be asked about at once. */
function mountsOfLinux(): string[] {
  if (performance.now() - readAt > 1000) {
    const lines = readFileSync('/proc/self/mounts', 'utf8').split('\n') // the kernel's own list, not on any disk
    mounts = lines.map(line => (line.split(' ')[1] ?? '/').replaceAll('\\040', ' '))
    readAt = performance.now()
  }
  return mounts
}
let mounts: string[] = []
let readAt = Number.NEGATIVE_INFINITY
