// The one hand that writes the photographer's files, for the main process and the engine alike.
import { randomUUID } from 'node:crypto'
import { constants } from 'node:fs'
import type { FileHandle } from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import {
  chmod,
  copyFile,
  link,
  linkSync,
  lstat,
  lstatSync,
  mkdir,
  open,
  opendir,
  readdir,
  readlink,
  realpath,
  rename as replace,
  rm,
  stat,
  statSync,
  symlink,
  unlinkSync,
  utimes,
} from './disk.ts'
import { isSameFile } from './stamp.ts'

/** To another name, folder or disk, never onto another file. */
export async function move(origin: string, destination: string, disk?: number): Promise<void> {
  await expectDisk(destination, disk)
  try {
    await rename(origin, destination)
  } catch (error) {
    if (codeOf(error) !== 'EXDEV') throw error
    await copyWhole(origin, destination, disk)
    await removeMoved(origin, destination)
  }
}

/**
 * The file gets its name in one step, once it is whole and on the disk: whatever ends meanwhile, nobody takes half a
 * photograph for one that has arrived. With a disk given, it goes there or nowhere.
 */
export async function copyWhole(origin: string, destination: string, disk?: number): Promise<void> {
  const { atime, mtime } = await stat(origin)
  await expectDisk(destination, disk)
  const folder = path.dirname(destination)
  await mkdir(folder, { recursive: true })
  const part = beginPart(folder)
  try {
    await copyFile(origin, part, constants.COPYFILE_FICLONE)
    if (process.platform === 'win32') await chmod(part, 0o666) // photographs locked in the camera are read-only
    await utimes(part, atime, mtime)
    await flush(part)
    await expectDisk(destination, disk)
    await rename(part, destination)
    await flushFolder(folder)
  } finally {
    await removePart(part)
  }
}

/** The disk on which a file or folder lies, or will lie. */
export async function diskOf(place: string): Promise<number | undefined> {
  const found = await stat(place).catch(() => undefined)
  const above = path.dirname(place)
  return found || above === place ? found?.dev : await diskOf(above)
}

/** Once a drive is pulled out, its folder is made anew on the disk beneath: photographs would vanish when it is back. */
async function expectDisk(file: string, disk: number | undefined): Promise<void> {
  if (disk !== undefined && (await diskOf(path.dirname(file))) !== disk) {
    throw Object.assign(new Error('The drive has gone'), { code: 'ENODEV' })
  }
}

/**
 * Whether a move that was broken off has left the file at both places, to the last byte: then the first can go. Two places
 * may be one folder that is reached in two ways.
 */
export async function isAtBoth(origin: string, place: string): Promise<boolean> {
  const there = await lstat(place).catch(() => undefined)
  if (!there?.isFile()) return false
  const here = await lstat(origin)
  if (!here.isFile() || !isSameFile(here, there)) return false
  return (await areAlike(origin, place)) && !(await isOneFolder(path.dirname(origin), path.dirname(place)))
}

/** Asked of equal numbers: some network drives of Windows give one to all their files. */
export async function isOneName(origin: string, place: string): Promise<boolean> {
  const [its, other] = [origin, place].map(file => path.basename(file).toLowerCase())
  return its === other && (await isOneFolder(path.dirname(place), path.dirname(origin)))
}

async function isOneFolder(one: string, other: string): Promise<boolean> {
  const part = beginPart(one)
  try {
    await (await open(part, 'wx')).close()
    return await exists(path.join(other, path.basename(part)))
  } finally {
    await removePart(part)
  }
}

const FIRST = 64 * 1024
const CHUNK = 4 * 1024 * 1024

/**
 * Compares all bytes, or the first ones, `from` a place in each. Most files differ in these, which name the moment of the
 * shot. One that cannot be read is like no other.
 */
export async function areAlike(
  one: string,
  other: string,
  most = Number.POSITIVE_INFINITY,
  from = [0, 0],
): Promise<boolean> {
  const files: FileHandle[] = []
  try {
    for (const file of [one, other]) files.push(await open(file))
    for (let at = 0, length = Math.min(FIRST, most); at < most; at += length, length = Math.min(CHUNK, most - at)) {
      const [a, b] = await Promise.all(
        files.map(async (file, which) => {
          const { buffer, bytesRead } = await file.read(Buffer.allocUnsafe(length), 0, length, from[which]! + at)
          return buffer.subarray(0, bytesRead)
        }),
      )
      if (!a!.equals(b!)) return false
      if (a!.length < length) break
    }
    return true
  } catch {
    return false
  } finally {
    await Promise.all(files.map(file => file.close().catch(() => {})))
  }
}

// ------------------------------------------------------------------------------------------ names

/** Another name on the same disk. What ends in between leaves the file under both, or beside an empty one. */
export async function rename(file: string, name: string): Promise<void> {
  try {
    await giveName(file, name)
  } catch (error) {
    if (codeOf(error) !== 'ENOENT') throw error
    await stat(file) // the folder of a drive that has gone must not be made anew
    await mkdir(path.dirname(name), { recursive: true })
    await giveName(file, name)
  }
}

async function giveName(file: string, name: string): Promise<void> {
  // There whoever reads a file can hold it: a second name could then be neither given for good nor taken back.
  if (process.platform === 'win32') return await onceFree(() => claimName(file, name))
  try {
    await link(file, name) // fails when the name is taken, which renaming does not
  } catch (error) {
    if (['EEXIST', 'ENOENT', 'EXDEV'].includes(codeOf(error))) throw error
    return await claimName(file, name) // cards know no links
  }
  if (path.dirname(file) !== path.dirname(name)) await leadOn(file, name)
  await removeMoved(file, name)
}

/** A photograph that is only linked here: its link tells the way from its own folder, and another one from the next. */
async function leadOn(file: string, name: string): Promise<void> {
  if (!(await lstat(name)).isSymbolicLink()) return
  const target = await readlink(file)
  if (path.isAbsolute(target)) return
  const [here, there] = await Promise.all([file, name].map(place => realpath(path.dirname(place))))
  await rm(name, { force: true })
  await symlink(path.relative(there!, path.resolve(here!, target)), name)
}

/** On one disk and without a pause: thousands of files take a tenth of the time. False where only `move` can do it. */
export function moveNow(file: string, name: string): boolean {
  if (process.platform === 'win32') return false
  try {
    if (path.dirname(file) !== path.dirname(name) && lstatSync(file).isSymbolicLink()) return false
    linkSync(file, name)
  } catch {
    return false
  }
  try {
    unlinkSync(file)
    return true
  } catch {
    if (!statSync(file, { throwIfNoEntry: false })) return true // see `removeMoved`
    unlinkSync(name)
    return false
  }
}

async function claimName(file: string, name: string): Promise<void> {
  await (await open(name, 'wx')).close()
  try {
    await replace(file, name)
  } catch (error) {
    const claimed = await stat(name).catch(() => undefined)
    if (claimed?.size) return // the photograph itself: see `removeMoved`
    if (claimed) await onceFree(() => rm(name))
    throw error
  }
}

/**
 * From a locked card nothing can be moved: then no second photograph stays behind. A network drive whose answer got lost
 * is asked again, and says that there is no such file: it has done its work the first time.
 */
async function removeMoved(origin: string, destination: string): Promise<void> {
  try {
    await onceFree(() => rm(origin))
  } catch (error) {
    if (await exists(origin)) await rm(destination)
    else if (codeOf(error) === 'ENOENT' && (await exists(path.dirname(origin)))) return
    throw error
  }
}

/** On Windows virus scanners, previews and the like hold a file for a moment, and nobody may rename or remove it meanwhile. */
export async function onceFree(work: () => Promise<void>): Promise<void> {
  for (let tries = 1; ; tries++) {
    try {
      return await work()
    } catch (error) {
      if (process.platform !== 'win32' || tries === TRIES || !['EBUSY', 'EPERM'].includes(codeOf(error))) throw error
    }
    await sleep(PAUSE_MS)
  }
}
const TRIES = 10
const PAUSE_MS = 150

/** An empty folder is what a drive leaves behind that has gone. */
export async function isFolder(path: string): Promise<boolean> {
  try {
    await using folder = await opendir(path, { bufferSize: 1 })
    return (await folder.read()) !== null
  } catch {
    return false
  }
}

export async function exists(file: string): Promise<boolean> {
  return !!(await stat(file).catch(() => undefined))
}

const codeOf = (error: unknown) => (error as NodeJS.ErrnoException).code ?? ''

// ------------------------------------------------------------------------------------------ on the disk

/** A copy counts only when it is on the disk: the card may be formatted next. */
export async function flush(file: string): Promise<void> {
  const handle = await open(file, process.platform === 'win32' ? 'r+' : 'r')
  try {
    await handle.sync()
  } catch (error) {
    if (!['EINVAL', 'ENOTSUP', 'ENOSYS'].includes(codeOf(error))) throw error // a disk without it
  } finally {
    await handle.close()
  }
}

/** The names in it; some systems cannot do that. */
export async function flushFolder(folder: string): Promise<void> {
  await flush(folder).catch(() => {})
}

// ------------------------------------------------------------------------------------------ what is left unfinished

const PART_OF_THIS_MACHINE = `.${os.hostname()}-`
const ANY_PART = /^\..+-\d+-[\da-f-]{36}\.part$/
const parts = new Set<string>()

/** A hidden name in the folder, for a file that is still being written. */
export function beginPart(folder: string): string {
  const part = path.join(folder, `${PART_OF_THIS_MACHINE}${process.pid}-${randomUUID()}.part`)
  parts.add(part)
  return part
}
export async function removePart(part: string): Promise<void> {
  parts.delete(part) // also when its drive has gone: once that is back, the next copy removes it
  await rm(part, { force: true })
}

/** Before the process ends. */
export async function removeParts(): Promise<void> {
  await Promise.all(Array.from(parts, part => rm(part, { force: true })))
}

/** The names in a folder that files will go to; parts left there by a process that was killed are removed. */
export async function listDestination(folder: string): Promise<string[]> {
  const names = await readdir(folder).catch(() => []) // one that cannot be listed holds nothing that we could know of
  const hidden = names.filter(name => name.startsWith('.') && name.endsWith('.part'))
  await Promise.all(
    hidden.map(async name => {
      const part = path.join(folder, name)
      if (await isLeft(name, part).catch(() => false)) await rm(part, { force: true }).catch(() => {})
    }),
  )
  return names
}

const DAY_MS = 24 * 3600 * 1000

/** Laptops change their names from network to network: then only its age tells. Windows knows no last change on sticks. */
async function isLeft(name: string, part: string): Promise<boolean> {
  if (parts.has(part)) return false
  if (name.startsWith(PART_OF_THIS_MACHINE)) {
    const id = Number.parseInt(name.slice(PART_OF_THIS_MACHINE.length), 10)
    // The folder of one of our own was moved away while it was written.
    if (id === process.pid || !isRunning(id)) return true
  }
  if (!ANY_PART.test(name)) return false
  const { ctimeMs, birthtimeMs } = await stat(part)
  return Date.now() - Math.max(ctimeMs, birthtimeMs) > DAY_MS
}
export function isRunning(id: number): boolean {
  try {
    return process.kill(id, 0)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code !== 'ESRCH'
  }
}
