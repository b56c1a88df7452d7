import { basename, dirname, join } from 'node:path'
import { plainText, rm, stat } from '../../../disk.ts'
import { exists, isFolder, rename } from '../../../files.ts'
import { SCAN_PROBLEMS } from '../../contract.ts'
import { atOnce, isAnyOf } from '../../folders/atOnce.ts'
import { isPhotograph } from '../../folders/photographs.ts'
import { readable } from '../../folders/readable.ts'
import { hasChanged, isSamePhotograph, type Note, noteAt, notesOf } from '../../prints/notes.ts'
import { filesAt, fullPath, type ImageRow } from '../../records/images.ts'
import { asFailure, CHANGED, ChangedPhotograph, type Failure } from '../problems.ts'
import { driveOf, imageFileFinder } from './imageFiles.ts'

/** An image that is being deleted, with its files. */
export interface Leaving {
  id: string
  path: string
  files: LeavingFile[]
}
interface LeavingFile {
  type: string
  /** What the file was when the deletion was planned. If it is another photograph later, it stays. */
  note: Note
}

/** An image that is to be deleted, as the last scan has read it. */
interface Unwanted extends Pick<ImageRow, 'id' | 'path' | 'types' | 'stamp'> {
  /** Extensions of files that belong to another photograph of the same name. */
  others?: string[]
}

/**
 * Returns the files of images, or null if the whole folder is away: then missing files do not mean that they were
 * deleted.
 */
export async function findFiles(folder: string, images: Unwanted[]): Promise<Leaving[] | null> {
  const findImageFiles = imageFileFinder()
  const leaving: Leaving[] = images.map(({ id, path }) => ({ id, path, files: [] }))
  await atOnce(images.entries(), async ([at, image]) => {
    const { types, besides } = await findImageFiles(fullPath(folder, image.path), image.others)
    const notes = notesOf(image)
    for (const { type, path } of filesAt(folder, image.path, [...types, ...besides])) {
      const note = await noteAt(path, notes[type])
      if (note) leaving[at]!.files.push({ type, note })
    }
  })
  return leaving.every(({ files }) => files.length) || (await isFolder(folder)) ? leaving : null
}

export interface Doomed extends LeavingFile {
  /** The id of its image. */
  id: string
  path: string
  /** Whether it is deleted for good, as its drive has no trash. */
  forGood: boolean
}

/**
 * Deletes files, and returns those that could not be deleted. `again` says that a deletion is continued after an end of
 * the engine: if any file was put back or changed meanwhile, all others stay, too.
 */
export async function deleteFiles(
  folder: string,
  doomed: Doomed[],
  again: boolean,
): Promise<[path: string, Failure][]> {
  const drive = await driveOf(folder)
  const failed: [path: string, Failure][] = []
  // Somebody who takes photographs out of the trash wants to keep all of them.
  if (again && (await hasAnyComeBack(doomed))) {
    const paths = doomed.map(({ path }) => path)
    return (await findLeft(folder, paths)).map(path => [path, CHANGED])
  }
  const images = [...Map.groupBy(doomed, ({ id }) => id).values()]
  const groups = Map.groupBy(images, (_, at) => Math.floor(at / IMAGES_TOGETHER)).values()
  if (doomed.some(({ forGood }) => !forGood)) await import('trash') // loading it takes time, so not between comparing and deleting
  await atOnce(groups, async some => failed.push(...(await deleteSome(some.flat()))), GROUPS_AT_ONCE)
  // If the drive was removed, nobody knows which files were deleted.
  if ((await driveOf(folder)) === drive) return failed
  return doomed.map(({ path }) => [path, { problem: 'folderAway', detail: SCAN_PROBLEMS.folderAway }])
}

/**
 * Memory cards don't tell the last change, so there only a later time of creation shows that a file was copied back.
 */
const hasAnyComeBack = (doomed: Doomed[]): Promise<boolean> =>
  isAnyOf(doomed, async ({ path, note }) => {
    const now = await stat(path).catch(() => undefined)
    return !!now && (hasChanged(note, now) || Math.round(now.birthtimeMs) > (note.birthtimeMs ?? Infinity))
  })

/** Returns the files that are still there: all of them if the whole folder is away. */
export async function findLeft(folder: string, files: string[]): Promise<string[]> {
  if (!(await isFolder(folder))) return files
  const left = await Promise.all(files.map(exists))
  return files.filter((_, at) => left[at])
}

async function deleteSome(doomed: Doomed[]): Promise<Map<string, Failure>> {
  const failed = new Map<string, Failure>()
  const changed = new Set<Doomed>()
  const lying = new Set<string>()
  await atOnce(doomed, async file => {
    const now = await noteAt(file.path, file.note)
    if (now && isPhotograph(file.type)) lying.add(file.id)
    if (now && !isSamePhotograph(file.note, now)) changed.add(file)
  })
  const staying = new Set(Array.from(changed).flatMap(({ id, type }) => (isPhotograph(type) ? id : [])))
  for (const { id, path } of doomed) if (staying.has(id)) failed.set(path, CHANGED)
  // A side file goes with its photograph. If that has gone already, a changed one belongs to a photograph that got the
  // name.
  const isOwn = (file: Doomed) => lying.has(file.id) || !changed.has(file)
  const same = doomed.filter(file => !staying.has(file.id) && isOwn(file))
  const remove = (files: Doomed[], work: (file: Doomed) => Promise<void>) =>
    atOnce(files, file => work(file).catch(error => failed.set(file.path, asFailure(error))))
  const { forGood = [], trashed = [] } = Object.groupBy(same, file => (file.forGood ? 'forGood' : 'trashed'))

  await remove(forGood, ({ path }) => rm(path, { force: true }))
  if (IS_LINUX) await remove(trashed, file => underText(file.path, path => trashOnly(file, path)))
  else if (trashed.length) {
    // One failure stops the whole list, so the files are tried one by one then.
    const paths = trashed.map(({ path }) => path)
    await trash(paths).catch(() => remove(trashed, ({ path }) => trash(path)))
  }
  return failed
}

const trash = async (files: string | string[]): Promise<void> => (await import('trash')).default(files, { glob: false }) // it is large, and seldom needed

/**
 * Moves a file to the trash, which takes a moment. If another photograph has got its name in that moment, this brings
 * it back: Linux tells where in the trash it is.
 */
async function trashOnly({ type, note }: Doomed, path: string): Promise<void> {
  const trashed = (await trash(path)) as unknown as { path: string; info: string }[] | undefined
  for (const gone of trashed ?? []) {
    const now = isPhotograph(type) && (await noteAt(gone.path))
    if (!now || isSamePhotograph(note, now) || (await exists(path))) continue
    await rename(gone.path, path)
    await rm(gone.info, { force: true })
    throw new ChangedPhotograph()
  }
}

/**
 * Renames a file while `work` moves it to the trash, if its name is not valid text: the trash accepts no other names.
 */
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

const IS_LINUX = process.platform === 'linux'
/**
 * Another program may be renaming the photographs at this moment, so each is compared just before it is deleted. On
 * macOS and Windows, each call of the trash starts a program, so several images share one call. In long lists each file
 * takes longer.
 */
const [IMAGES_TOGETHER, GROUPS_AT_ONCE] = IS_LINUX ? [1, undefined] : [50, 1]
