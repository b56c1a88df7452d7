// All writing of the photographer's files happens here, for the main process and the engine.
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

/** Moves a file to another name, folder or disk. Never overwrites another file. */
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
 * Copies a file. The copy gets its name in one step once it is complete and on disk, so that an interruption never
 * leaves half a photograph that looks complete. With a disk given, the copy fails rather than going to another one.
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

/** Returns the disk that contains the path, even if nothing exists there yet. */
export async function diskOf(place: string): Promise<number | undefined> {
  const found = await stat(place).catch(() => undefined)
  const above = path.dirname(place)
  return found || above === place ? found?.dev : await diskOf(above)
}

/**
 * Fails when the drive has gone. Otherwise, its folder would be created on the disk below, and the photographs in it
 * would disappear once the drive is back.
 */
async function expectDisk(file: string, disk: number | undefined): Promise<void> {
  if (disk !== undefined && (await diskOf(path.dirname(file))) !== disk) {
    throw Object.assign(new Error('The drive has gone'), { code: 'ENODEV' })
  }
}

/**
 * Whether an interrupted move has left identical files at both places, so that the first can be deleted. The two paths
 * may also lead to the same folder, which does not count.
 */
export async function isAtBoth(origin: string, place: string): Promise<boolean> {
  const there = await lstat(place).catch(() => undefined)
  if (!there?.isFile()) return false
  const here = await lstat(origin)
  if (!here.isFile() || !isSameFile(here, there)) return false
  return (await areAlike(origin, place)) && !(await isOneFolder(path.dirname(origin), path.dirname(place)))
}

/**
 * Whether both paths are the same file. Checked in addition to file numbers, because some network drives on Windows
 * give all files the same one.
 */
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
 * Compares all bytes of two files, or the first ones. Most photographs differ in their first bytes, which contain the
 * capture time. An unreadable file equals no other.
 */
export async function areAlike(one: string, other: string, most = Number.POSITIVE_INFINITY): Promise<boolean> {
  const files: FileHandle[] = []
  try {
    for (const file of [one, other]) files.push(await open(file))
    return await haveSameBytes(files, [0, 0], most)
  } catch {
    return false
  } finally {
    await Promise.all(files.map(file => file.close().catch(() => {})))
  }
}

/** Compares at most `most` bytes of two files. `from` says where they begin in each. */
export async function haveSameBytes(files: FileHandle[], from: number[], most: number): Promise<boolean> {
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
}

// ------------------------------------------------------------------------------------------ names

/** Renames a file on the same disk. An interruption leaves it under both names, or beside an empty file. */
export async function rename(file: string, name: string): Promise<void> {
  try {
    await giveName(file, name)
  } catch (error) {
    if (codeOf(error) !== 'ENOENT') throw error
    await stat(file) // the folder of a drive that has gone must not be created again
    await mkdir(path.dirname(name), { recursive: true })
    await giveName(file, name)
  }
}

async function giveName(file: string, name: string): Promise<void> {
  // On Windows, any program that reads a file can block it. A second name could then neither be completed nor removed.
  if (process.platform === 'win32') return await onceFree(() => claimName(file, name))
  try {
    await link(file, name) // unlike renaming, this fails when the name is taken
  } catch (error) {
    if (['EEXIST', 'ENOENT', 'EXDEV'].includes(codeOf(error))) throw error
    return await claimName(file, name) // memory cards do not support links
  }
  if (path.dirname(file) !== path.dirname(name)) await leadOn(file, name)
  await removeMoved(file, name)
}

/** Corrects a moved link to a photograph, because its target is relative to the link's folder. */
async function leadOn(file: string, name: string): Promise<void> {
  if (!(await lstat(name)).isSymbolicLink()) return
  const target = await readlink(file)
  if (path.isAbsolute(target)) return
  const [here, there] = await Promise.all([file, name].map(place => realpath(path.dirname(place))))
  await rm(name, { force: true })
  await symlink(path.relative(there!, path.resolve(here!, target)), name)
}

/**
 * Moves a file on one disk synchronously, which takes a tenth of the time for thousands of files. Returns false if only
 * `move` can do it.
 */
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
    if (claimed?.size) return // the photograph itself, see `removeMoved`
    if (claimed) await onceFree(() => rm(name))
    throw error
  }
}

/**
 * Deletes the original after a move. If that fails, as on a locked card, the new file is deleted, so that no duplicate
 * remains. When a network drive loses an answer, the request is repeated and finds no such file, because the first one
 * has worked.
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

/** Repeats work that fails because another program briefly blocks a file, as virus scanners do on Windows. */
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

/** Whether the folder exists and is not empty. A drive that has gone leaves an empty folder behind. */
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

// ------------------------------------------------------------------------------------------ writing to disk

/** Waits until a file is really on disk. A copy counts only then, because the card may be formatted next. */
export async function flush(file: string): Promise<void> {
  const handle = await open(file, process.platform === 'win32' ? 'r+' : 'r')
  try {
    await handle.sync()
  } catch (error) {
    if (!['EINVAL', 'ENOTSUP', 'ENOSYS'].includes(codeOf(error))) throw error // the disk does not support it
  } finally {
    await handle.close()
  }
}

/** Waits until the names in a folder are on disk. Some systems cannot do that. */
export async function flushFolder(folder: string): Promise<void> {
  await flush(folder).catch(() => {})
}

// ------------------------------------------------------------------------------------------ unfinished files

const PART_OF_THIS_MACHINE = `.${os.hostname()}-`
const ANY_PART = /^\..+-\d+-[\da-f-]{36}\.part$/
const parts = new Set<string>()

/** Returns a hidden name in the folder for a file that is still being written. */
export function beginPart(folder: string): string {
  const part = path.join(folder, `${PART_OF_THIS_MACHINE}${process.pid}-${randomUUID()}.part`)
  parts.add(part)
  return part
}
export async function removePart(part: string): Promise<void> {
  parts.delete(part) // even if its drive has gone, so that the next copy there removes the file
  await rm(part, { force: true })
}

/** Deletes all unfinished files of this process before it ends. */
export async function removeParts(): Promise<void> {
  await Promise.all(Array.from(parts, part => rm(part, { force: true })))
}

/** Returns the names in a destination folder. Deletes unfinished files that killed processes have left there. */
export async function listDestination(folder: string): Promise<string[]> {
  const names = await readdir(folder).catch(() => []) // a folder that cannot be listed counts as empty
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

/**
 * Whether an unfinished file was abandoned. Laptops change their names between networks, so its age decides when the
 * name differs. Windows reports no last change on memory sticks.
 */
async function isLeft(name: string, part: string): Promise<boolean> {
  if (parts.has(part)) return false
  if (name.startsWith(PART_OF_THIS_MACHINE)) {
    const id = Number.parseInt(name.slice(PART_OF_THIS_MACHINE.length), 10)
    // One of our own is abandoned when its folder was moved while it was being written.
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
