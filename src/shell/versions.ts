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

/** The folder of all updates, each in a folder of its own, beside the version that was installed first. */
export const versionsFolder = isUpdate ? path.dirname(program) : path.join(program, 'versions')

/** Returns the folder of the newest version installed here, unless it is this one. */
export function findNewerVersion(): string | undefined {
  if (!existsSync(versionsFolder)) return
  const newest = readdirSync(versionsFolder)
    .filter(name => valid(name))
    .reduce((best, name) => (gt(name, best) ? name : best), packageJson.version)
  return newest === packageJson.version ? undefined : path.join(versionsFolder, newest)
}

/** Returns the name for an update that cannot be started. It is put aside and not offered again. */
export const refusedName = (version: string) => `${version}.refused`

/** The folder of processes that use a version. Users of the same machine may run different versions. */
const USERS = '.users'
/** A file in each update with the processes that tried to start it before its first successful run. */
const STARTS = '.starts'

/**
 * Returns whether an update may start. It may not after it has ended twice before its first successful run; a single
 * time could have been the user. An update that has run works, whatever ends it later, and the previous version may not
 * understand its data.
 */
export function beginStart(update: string): boolean {
  if (existsSync(path.join(update, USERS))) return true
  const starts = path.join(update, STARTS)
  const ids = existsSync(starts) ? readFileSync(starts, 'utf8').trim().split('\n') : []
  if (ids.filter(id => !isRunning(Number(id))).length > 1) return false
  try {
    appendFileSync(starts, `${process.pid}\n`)
  } catch {
    // this user may only read the folder
  }
  return true
}

/** Marks this version as running, so that others do not remove it before this process has ended. */
export function claimVersion(): void {
  if (!isUpdate) return
  const users = path.join(program, USERS)
  ignoreErrors(() => {
    mkdirSync(users)
    chmodSync(users, 0o777) // also for users who may only read the program
  })
  ignoreErrors(() => {
    for (const id of readdirSync(users))
      if (!isRunning(Number(id))) ignoreErrors(() => rmSync(path.join(users, id), { force: true }))
    writeFileSync(path.join(users, String(process.pid)), '', { flag: 'wx' })
  })
}

/** Ignores errors, because not every user may write everywhere. */
function ignoreErrors(act: () => void): void {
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
    return (error as NodeJS.ErrnoException).code === 'EPERM' // the process belongs to another user
  }
}
