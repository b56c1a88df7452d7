import { randomUUID } from 'node:crypto'
import { constants } from 'node:fs'
import { chmod, copyFile, link, lstat, mkdir, open, readdir, rename, rm, stat, utimes } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'

/** What has arrived before is not copied again: so copying that was broken off can go on. */
export async function copy(origin: string, destination: string): Promise<void> {
  if (!(await isCopy(origin, destination))) await copyWhole(origin, destination)
}

export async function move(origin: string, destination: string): Promise<void> {
  await mkdir(path.dirname(destination), { recursive: true })
  try {
    await renameIfFree(origin, destination)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error
    await copyWhole(origin, destination)
    await removeMoved(origin, destination)
  }
}

/**
 * The file gets its name in one step, once it is whole and on the disk: whatever ends meanwhile, nobody takes half a
 * photograph for one that has arrived.
 */
async function copyWhole(origin: string, destination: string): Promise<void> {
  const folder = path.dirname(destination)
  await mkdir(folder, { recursive: true })
  const part = path.join(folder, `${PART_OF_THIS_MACHINE}${process.pid}-${randomUUID()}.part`)
  parts.add(part)
  try {
    const { atime, mtime } = await stat(origin)
    await copyFile(origin, part, constants.COPYFILE_FICLONE)
    if (process.platform === 'win32') await chmod(part, 0o666) // photographs locked in the camera are read-only
    await utimes(part, atime, mtime)
    await flush(part)
    await giveName(part, destination)
    await flush(folder).catch(() => {}) // some systems cannot do that for folders
  } finally {
    await rm(part, { force: true })
    parts.delete(part)
  }
}

/** Enough of a photograph to tell it from every other one of the same size and time: its first bytes name the camera. */
const COMPARED = 256 * 1024
/** Some cards know the time only to two seconds. */
const TIMES_DIFFER = 2000

/** Whether the file lies at the place already, copied there by an earlier run. */
export async function isCopy(origin: string, place: string): Promise<boolean> {
  const there = await stat(place).catch(() => null)
  if (!there) return false
  const { size, mtimeMs, dev, ino } = await stat(origin)
  if (there.size !== size || Math.abs(there.mtimeMs - mtimeMs) > TIMES_DIFFER) return false
  if (there.dev === dev && there.ino === ino) return false // a file is no copy of itself
  return (await startOf(origin)).equals(await startOf(place))
}

async function startOf(file: string): Promise<Buffer> {
  const handle = await open(file)
  try {
    const { buffer, bytesRead } = await handle.read(Buffer.alloc(COMPARED), 0, COMPARED, 0)
    return buffer.subarray(0, bytesRead)
  } finally {
    await handle.close()
  }
}

// ------------------------------------------------------------------------------------------ names

async function giveName(part: string, name: string): Promise<void> {
  try {
    await link(part, name) // fails when the name is taken, which renaming does not
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') throw error
    await renameIfFree(part, name) // cards know no links
  }
}

async function renameIfFree(file: string, name: string): Promise<void> {
  if (await lstat(name).catch(() => null))
    throw Object.assign(new Error(`There is a file already: ${name}`), { code: 'EEXIST' })
  await rename(file, name)
}

/** From a locked card nothing can be moved: then no second photograph stays behind. */
async function removeMoved(origin: string, destination: string): Promise<void> {
  try {
    await rm(origin)
  } catch (error) {
    if (await stat(origin).catch(() => null)) await rm(destination)
    throw error
  }
}

/** A copy counts only when it is on the disk: the card may be formatted next. */
async function flush(file: string): Promise<void> {
  const handle = await open(file, process.platform === 'win32' ? 'r+' : 'r')
  try {
    await handle.sync()
  } catch (error) {
    if (!['EINVAL', 'ENOTSUP', 'ENOSYS'].includes((error as NodeJS.ErrnoException).code!)) throw error // a disk without it
  } finally {
    await handle.close()
  }
}

// ------------------------------------------------------------------------------------------ what is left unfinished

const PART_OF_THIS_MACHINE = `.${os.hostname()}-`
const parts = new Set<string>()

/** Before the process ends. */
export async function removeParts(): Promise<void> {
  await Promise.all(Array.from(parts, part => rm(part, { force: true })))
}

/** The names in a folder that files will go to; parts left there by a process that was killed are removed. */
export async function listDestination(folder: string): Promise<string[]> {
  const names = await readdir(folder).catch(() => []) // one that cannot be listed holds nothing that we could know of
  const left = names.filter(isLeft)
  await Promise.all(left.map(name => rm(path.join(folder, name), { force: true }).catch(() => {})))
  return names
}

function isLeft(name: string): boolean {
  if (!name.startsWith(PART_OF_THIS_MACHINE) || !name.endsWith('.part')) return false
  const id = Number.parseInt(name.slice(PART_OF_THIS_MACHINE.length), 10)
  try {
    return !process.kill(id, 0)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ESRCH'
  }
}
