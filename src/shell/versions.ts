import { existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import gt from 'semver/functions/gt.js'
import valid from 'semver/functions/valid.js'
import packageJson from '../../package.json' with { type: 'json' }

const program = path.resolve(import.meta.dirname, '../..')
const isUpdate = valid(path.basename(program)) !== null && path.basename(path.dirname(program)) === 'versions'

/** Updates lie here, a folder for each, beside the version that was installed first. */
export const versionsFolder = isUpdate ? path.dirname(program) : path.join(program, 'versions')

/** The folder of the newest version installed here, unless it is this one. */
export function findNewerVersion(): string | undefined {
  if (!existsSync(versionsFolder)) return
  const newest = readdirSync(versionsFolder)
    .filter(name => valid(name))
    .reduce((best, name) => (gt(name, best) ? name : best), packageJson.version)
  return newest === packageJson.version ? undefined : path.join(versionsFolder, newest)
}

/** An update that cannot be started is put aside under this name, and not offered again. */
export const refusedName = (version: string) => `${version}.refused`

/** Several users of a machine may work with one program, each in the version that was the newest at the start. */
const USERS = '.users'

/** Keeps the others from removing this version before this process has ended. */
export function claimVersion(): void {
  if (!isUpdate) return
  try {
    const users = path.join(program, USERS)
    mkdirSync(users, { recursive: true })
    for (const id of readdirSync(users)) if (!isRunning(Number(id))) rmSync(path.join(users, id), { force: true })
    writeFileSync(path.join(users, String(process.pid)), '')
  } catch {
    // a folder that this user may only read: its owner alone brings updates
  }
}

export function isInUse(version: string): boolean {
  const users = path.join(versionsFolder, version, USERS)
  return existsSync(users) && readdirSync(users).some(id => isRunning(Number(id)))
}

function isRunning(id: number): boolean {
  try {
    return process.kill(id, 0)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM' // it is somebody else's
  }
}
