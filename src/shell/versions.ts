import {
  appendFileSync,
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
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
/** Lies in an update: the processes that have begun with it before it first ran. */
const STARTS = '.starts'

/**
 * Gives whether it may start: not once it has ended twice before it ever ran. Only once might have been the user. One that
 * has run works, whatever ends it, and the version before may not know what it has stored.
 */
export function beginStart(update: string): boolean {
  if (existsSync(path.join(update, USERS))) return true
  const starts = path.join(update, STARTS)
  const ids = existsSync(starts) ? readFileSync(starts, 'utf8').trim().split('\n') : []
  if (ids.filter(id => !isRunning(Number(id))).length > 1) return false
  try {
    appendFileSync(starts, `${process.pid}\n`)
  } catch {
    // a folder that this user may only read
  }
  return true
}

/** This version runs. Keeps the others from removing it before this process has ended. */
export function claimVersion(): void {
  if (!isUpdate) return
  const users = path.join(program, USERS)
  attempt(() => {
    mkdirSync(users)
    chmodSync(users, 0o777) // also for those who may only read the program
  })
  attempt(() => {
    for (const id of readdirSync(users))
      if (!isRunning(Number(id))) attempt(() => rmSync(path.join(users, id), { force: true }))
    writeFileSync(path.join(users, String(process.pid)), '', { flag: 'wx' })
  })
}

/** Not every user may write everywhere. */
function attempt(act: () => void): void {
  try {
    act()
  } catch {}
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
