import { join, relative, sep } from 'node:path'
import { mkdir, rm, stat } from '../../../disk.ts'
import { listDestination } from '../../../files.ts'

const drives = new Map<string, number>()

/**
 * Whether a folder is there, and on the same drive as when it was first asked for. What a drive leaves behind that was
 * pulled out can be an empty folder, and another card can take its place.
 */
export async function isInPlace(folder: string): Promise<boolean> {
  const there = await stat(folder).catch(() => undefined)
  if (!there?.isDirectory()) return false
  if (!drives.has(folder)) drives.set(folder, there.dev)
  return drives.get(folder) === there.dev
}

const tidied = new Set<string>()

/**
 * Makes a folder that photographs go to, and removes what a copy left there that was killed. It lies in one that is there:
 * where a drive is pulled out at this moment, none comes to be in its place.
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

/** A card that was put in again may be another drive to the system. */
export function forgetPlaces(folders: string[]): void {
  for (const folder of folders) drives.delete(folder)
  tidied.clear()
}

/**
 * On Windows, and on cards, an empty file keeps a name for its photograph; after a kill it stays, or when the drive goes. A
 * younger one may belong to a copy that is under way, which would write over whatever took its place.
 */
export async function removeLeftEmpty(file: string): Promise<boolean> {
  const { size, mtimeMs } = await stat(file)
  if (size > 0 || Date.now() - mtimeMs < 60_000) return false
  await rm(file)
  return true
}
