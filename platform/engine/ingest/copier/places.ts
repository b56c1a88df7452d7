import { join, relative, sep } from 'node:path'
import { mkdir, open, rm, stat } from '../../../disk.ts'
import { listDestination } from '../../../files.ts'

const drives = new Map<string, number>()

/**
 * Whether a folder exists and is on the same drive as when this was first called. A drive that was pulled out can leave
 * an empty folder behind, and another card can take its place.
 */
export async function isInPlace(folder: string): Promise<boolean> {
  const there = await stat(folder).catch(() => undefined)
  if (!there?.isDirectory()) return false
  if (!drives.has(folder)) drives.set(folder, there.dev)
  return drives.get(folder) === there.dev
}

const tidied = new Set<string>()

/**
 * Creates a folder for photographs, and removes what a killed copy left in it. The destination itself must exist: if
 * its drive is pulled out at this moment, no folder is created in its place.
 */
export async function makeReady(folder: string, destination: string): Promise<void> {
  if (tidied.has(folder)) return
  let made = destination
  for (const name of relative(destination, folder).split(sep).filter(Boolean)) {
    made = join(made, name)
    await mkdir(made).catch(error => {
      if (error.code !== 'EEXIST') throw error
    })
  }
  await listDestination(folder)
  tidied.add(folder)
}

/** Forgets the drives of folders. To the system, a card that was put in again may be another drive. */
export function forgetPlaces(folders: string[]): void {
  for (const folder of folders) drives.delete(folder)
  tidied.clear()
}

/**
 * Removes an empty file that only reserved a name, as on Windows and on cards. It stays after a kill, or when the drive
 * goes. One younger than a minute may belong to a running copy, which would overwrite whatever took its place.
 */
export async function removeLeftEmpty(file: string): Promise<boolean> {
  const { size, mtimeMs } = await stat(file)
  if (size > 0 || Date.now() - mtimeMs < 60_000 || !(await isEmpty(file))) return false
  await rm(file)
  return true
}

/** Reads a file, because some network drives tell its size late. One that cannot be read does not count as empty. */
async function isEmpty(file: string): Promise<boolean> {
  try {
    await using handle = await open(file)
    return (await handle.read(Buffer.alloc(1), 0, 1, 0)).bytesRead === 0
  } catch {
    return false
  }
}
