// What can be said about drives without asking them. One that sleeps or has lost its network may never answer.
import { readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { win32 } from 'node:path'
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
 * folder may be a link to another drive.
 */
export function driveOf(place: string): string | undefined {
  const mount = mountOf(place)
  return mount === '/' || mount === mountOf(homedir()) ? undefined : mount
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
