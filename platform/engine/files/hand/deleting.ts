import { basename, dirname, join } from 'node:path'
import { lstat, plainText, rm } from '../../../disk.ts'
import { isFolder, rename } from '../../../files.ts'
import { areSamePhotographs, isAway, stampFrom } from '../../../stamp.ts'
import { SCAN_PROBLEMS } from '../../contract.ts'
import { filesAt, fullPath } from '../../records/images.ts'
import { isPhotograph } from '../../scan/folder.ts'
import { readable } from '../../scan/readable.ts'
import { CHANGED } from '../asRead.ts'
import { asFailure, type Failure } from '../problems.ts'
import { atOnce } from './atOnce.ts'
import { driveOf, onDisk } from './onDisk.ts'

/** An image that is to go, and its files. */
export interface Leaving {
  id: string
  path: string
  files: LeavingFile[]
}
export interface LeavingFile {
  type: string
  /** One that has another stamp later is another file, which stays. */
  stamp: string
  /** When it came to its place, or was changed there. One that was put back after that has come back for good. */
  since?: number
}

/** Nothing while the whole folder is away: then files that are missing say nothing. */
export async function findFiles(folder: string, images: { id: string; path: string }[]): Promise<Leaving[] | null> {
  const lying = onDisk()
  const leaving = await Promise.all(
    images.map(async ({ id, path }): Promise<Leaving> => {
      const { types, besides } = await lying(fullPath(folder, path))
      const files = filesAt(folder, path, [...types, ...besides]).map(async ({ type, path }) => ({
        type,
        ...(await look(path)),
      }))
      return { id, path, files: await Promise.all(files) }
    }),
  )
  return leaving.every(({ files }) => files.length) || (await isFolder(folder)) ? leaving : null
}

export interface Doomed extends LeavingFile {
  /** Of its image. */
  id: string
  path: string
  /** There is no trash on its drive. */
  forGood: boolean
}

/**
 * Gives those that could not be deleted, by their paths. `again`: an end of the engine has interrupted it, and what was put
 * back meanwhile stays.
 */
export async function deleteFiles(
  folder: string,
  doomed: Doomed[],
  again: boolean,
): Promise<[path: string, Failure][]> {
  const drive = await driveOf(folder)
  const failed: [path: string, Failure][] = []
  // A few at a time: another program may be just renaming them.
  const images = [...Map.groupBy(doomed, ({ id }) => id).values()]
  for (let at = 0; at < images.length; at += IMAGES_TOGETHER)
    failed.push(...(await deleteSome(images.slice(at, at + IMAGES_TOGETHER).flat(), again)))
  // When the drive has gone, nobody knows what became of them.
  if ((await driveOf(folder)) === drive) return failed
  return doomed.map(({ path }) => [path, { problem: 'folderAway', detail: SCAN_PROBLEMS.folderAway }])
}

async function deleteSome(doomed: Doomed[], again: boolean): Promise<Map<string, Failure>> {
  const failed = new Map<string, Failure>()
  const others = new Set<Doomed>()
  await atOnce(doomed, async file => {
    const { stamp, since } = await look(file.path)
    const hasComeBack = again && since > (file.since ?? Number.NEGATIVE_INFINITY)
    if (!isAway(stamp) && (hasComeBack || !areSamePhotographs(file.stamp, stamp))) others.add(file)
  })
  const staying = new Set(Array.from(others).flatMap(({ id, type }) => (isPhotograph(type) ? id : [])))
  for (const { id, path } of doomed) if (staying.has(id)) failed.set(path, CHANGED)
  const same = doomed.filter(file => !others.has(file) && !staying.has(file.id))
  const remove = (files: string[], work: (file: string) => Promise<void>) =>
    atOnce(files, file => work(file).catch(error => failed.set(file, asFailure(error))))
  const pathsOf = (forGood: boolean) => same.filter(file => file.forGood === forGood).map(({ path }) => path)

  await remove(pathsOf(true), file => rm(file, { force: true }))
  const files = pathsOf(false)
  if (files.length) {
    const { default: trash } = await import('trash') // large, and seldom needed
    const [named, unnamed] = [files.filter(isText), files.filter(file => !isText(file))]
    // One that fails holds up those beside it.
    await trash(named, { glob: false }).catch(() => remove(named, file => trash(file, { glob: false })))
    await remove(unnamed, file => underText(file, file => trash(file, { glob: false })))
  }
  return failed
}

const isText = (path: string) => plainText(path) === path

/** Trashes keep only files whose names are text. */
async function underText(file: string, work: (file: string) => Promise<void>): Promise<void> {
  const folder = readable(dirname(file))
  const [own, named] = [join(folder, basename(file)), join(folder, plainText(basename(file)))]
  if (named !== own) await rename(own, named)
  try {
    await work(named)
  } catch (error) {
    if (named !== own) await rename(named, own)
    throw error
  }
}

/** On some systems each call starts a program, and the longer its list, the longer each file takes. */
const IMAGES_TOGETHER = 50

async function look(file: string): Promise<{ stamp: string; since: number }> {
  const found = await lstat(file).catch(() => undefined)
  return { stamp: stampFrom([found]), since: Math.max(found?.ctimeMs ?? 0, found?.birthtimeMs ?? 0) }
}
