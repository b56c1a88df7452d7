import { lstat, stat } from 'node:fs/promises'
import { type EngineError, type FileResource, SCAN_PROBLEMS } from '../contract.ts'
import { filesAt, findImages, fullPath, type ImageRow } from '../images.ts'
import type { Project } from '../projects.ts'
import { isPhotograph } from '../scan/folder.ts'
import { isFolder, type Tools } from '../scan/stage.ts'
import { atOnce } from './atOnce.ts'
import { onDisk } from './onDisk.ts'
import { dropPlan, notePlan, type Plan } from './plans.ts'
import type { Failure } from './problems.ts'
import { asFile } from './resource.ts'

/** An image that is to go, and its files. A file that has another stamp later is another one, which stays. */
interface Leaving {
  id: string
  path: string
  files: { type: string; stamp: string }[]
}
export interface Deletion {
  /** Files that have gone. */
  deleted: FileResource[]
  /** One for each file that has not. */
  errors: EngineError[]
}

/** The engine alone forgets them: their files stay. */
export async function forgetImages(tools: Tools, project: Project, ids: string[]): Promise<void> {
  const images = findImages(tools.database, ids, 'images.id, gone')
  tools.database.change(() => {
    takeOffList(tools, project, images)
    forget(tools, images)
  })
  await forgetPictures(tools, project, images)
}

/**
 * The images leave the list at once, then their files go: to the trash, or for good where there is none. Images whose
 * photographs cannot be deleted come back.
 */
export async function deleteImages(tools: Tools, project: Project, ids: string[]): Promise<Deletion> {
  const folder = project.attributes.path
  const images = findImages(tools.database, ids, 'images.id, images.path, gone')
  const lying = onDisk()
  const leaving = await Promise.all(images.map(image => findFiles(folder, image, lying)))
  if (leaving.some(({ files }) => !files.length) && !(await isFolder(folder)))
    return { deleted: [], errors: images.map(({ id }) => asError(id, 'image', away)) }
  const given = { kind: 'delete' as const, project: project.id, folder, step: 'delete', parts: [leaving] }
  const plan = await notePlan(tools.database, given, () => takeOffList(tools, project, images))
  return await carryOut(tools, plan, folder, project)
}

/** One that was interrupted. */
export async function resumeDeleting(tools: Tools, plan: Plan<Leaving[]>, folder: string, project?: Project) {
  if (!project) dropPlan(tools.database, plan)
  else if (await isFolder(folder)) await carryOut(tools, plan, folder, project)
}

async function carryOut(tools: Tools, plan: Plan<Leaving[]>, folder: string, project: Project): Promise<Deletion> {
  const leaving = plan.parts.flat()
  const files = leaving.flatMap(({ id, path, files }) =>
    filesAt(
      folder,
      path,
      files.map(({ type }) => type),
    ).map((file, at) => ({ ...file, id, stamp: files[at]!.stamp })),
  )
  const drive = await driveOf(folder)
  const isSame = await Promise.all(files.map(async ({ path, stamp }) => (await stampOf(path)) === stamp))
  const failed = await deleteAll(
    tools,
    files.filter((_, at) => isSame[at]).map(({ path }) => path),
  )
  // Then nobody knows what became of them.
  if ((await driveOf(folder)) !== drive) for (const { path } of files) failed.set(path, away)

  const [deleted, left] = [false, true].map(isLeft => files.filter(({ path }) => failed.has(path) === isLeft))
  for (const { path } of left!) console.error('A file could not be deleted:', path, failed.get(path)!.detail)
  const back = Map.groupBy(
    left!.filter(({ type }) => isPhotograph(type)),
    ({ id }) => id,
  )
  const gone = leaving.filter(({ id, files }) => files.length && !back.has(id))
  tools.database.change(() => {
    forget(tools, gone)
    for (const id of back.keys()) {
      const types = left!.filter(file => file.id === id && !file.type.includes('.')).map(({ type }) => type)
      // Another of its files is shown from now on: the next scan reads it.
      const columns = 'gone = 0, types = ?, stamp = null, source = null'
      tools.database.run(`update images set ${columns} where id = ?`, JSON.stringify(types), id)
    }
    dropPlan(tools.database, plan)
    tools.projects.grow(project, back.size)
  })
  await forgetPictures(tools, project, gone)
  return {
    deleted: deleted!.map(file => asFile(file.id, file)),
    errors: left!.map(({ id, type, path }) =>
      asError(id, asFile(id, { type, path }).attributes.type, failed.get(path)!),
    ),
  }
}

/** Into the trash, which other drives than the computer's own have not. */
async function deleteAll({ drives, workshop }: Tools, files: string[]): Promise<Map<string, Failure>> {
  const areOwn = await Promise.all(files.map(async file => (await drives.holding(file))?.attributes.internal !== false))
  const failed = await Promise.all(
    [true, false].map(isOwn =>
      workshop.beside('deleteFiles', { files: files.filter((_, at) => areOwn[at] === isOwn), forGood: !isOwn }),
    ),
  )
  return new Map(failed.flatMap(some => [...some]))
}

async function findFiles(
  folder: string,
  { id, path }: Pick<ImageRow, 'id' | 'path'>,
  lying: ReturnType<typeof onDisk>,
): Promise<Leaving> {
  const { types, besides } = await lying(fullPath(folder, path))
  const files = filesAt(folder, path, [...types, ...besides])
  return {
    id,
    path,
    files: await Promise.all(files.map(async file => ({ type: file.type, stamp: await stampOf(file.path) }))),
  }
}

async function stampOf(file: string): Promise<string> {
  const found = await lstat(file).catch(() => undefined)
  return found ? `${found.size}:${Math.round(found.mtimeMs)}` : ''
}
const driveOf = (folder: string) =>
  stat(folder).then(
    ({ dev }) => dev,
    () => undefined,
  )

const away: Failure = { problem: 'folderAway', detail: SCAN_PROBLEMS.folderAway }

function asError(id: string, type: string, { problem, detail }: Failure): EngineError {
  return { id, title: 'Not deleted', detail, meta: { type, problem } }
}

function takeOffList(tools: Tools, project: Project, images: Pick<ImageRow, 'id' | 'gone'>[]): void {
  for (const { id } of images) tools.database.run('update images set gone = 1 where id = ?', id)
  tools.duplicates.leave(
    project.id,
    images.map(({ id }) => id),
  )
  tools.projects.grow(project, -images.filter(({ gone }) => !gone).length)
}

function forget({ database }: Tools, images: { id: string }[]): void {
  for (const { id } of images) database.run('delete from images where id = ?', id)
}
async function forgetPictures({ previews }: Tools, { id: project }: Project, images: { id: string }[]): Promise<void> {
  await previews.forgetCover(project)
  await atOnce(images, ({ id }) => previews.forget(project, id))
}
