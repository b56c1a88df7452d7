import { constants } from 'node:fs'
import { copyFile, mkdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { isFolder } from '../../files.ts'
import { sharePrints } from '../prints/record.ts'
import { asAsset, asScene, filesAt, findImage } from '../records/images.ts'
import { newId, type Project } from '../records/projects.ts'
import type { CopiedImage } from './fileWorker/copying.ts'
import type { NewPlace } from './fileWorker/places.ts'
import { beginPlan, dropPlan, enterStep, keepParts, type Plan, partsOf } from './plans.ts'
import type { FileTools } from './tools.ts'

interface Copying {
  /** The image that is copied, and its path below the project's folder. */
  image: string
  from: string
  /** The id and path of the copy. */
  id: string
  path: string
  /** The extensions of its files. A side file that is named after the whole file, such as A.NEF.xmp, has "NEF.xmp". */
  types: string[]
}
interface ImageToCopy extends Omit<NewPlace, 'to'> {
  id: string
  from: string
  path: string
}

/**
 * Copies images with their files. The copies are new images with the same findings, stars and other decisions. Returns their
 * ids and the error messages, both keyed by the ids of the originals.
 */
export async function copyImages(
  tools: FileTools,
  project: Project,
  images: ImageToCopy[],
): Promise<{ copies: Record<string, string>; failed: Record<string, string> }> {
  const { database, fileWorker } = tools
  const folder = project.attributes.path
  const wanted = images.map(
    ({ id, from, path, types, besides }): Copying => ({
      image: id,
      from,
      path,
      id: newId(),
      types: [...types, ...besides],
    }),
  )
  const plan = beginPlan(database, 'copy', project.id, folder)
  await keepParts(
    database,
    plan,
    wanted.map(one => JSON.stringify(one)),
  )
  enterStep(database, plan, 'copy')
  try {
    const files = wanted.map((one, at) => filesToCopy(folder, one, images[at]!.isThere))
    const failures = await fileWorker.run('copyFiles', files)
    const arrived = wanted.filter(({ id }) => !failures.has(id))
    await joinProject(tools, project, arrived, plan)
    const failed = wanted.flatMap(({ image, id }) => {
      const failure = failures.get(id)
      return failure ? [[image, failure.detail]] : []
    })
    return {
      copies: Object.fromEntries(arrived.map(({ image, id }) => [image, id])),
      failed: Object.fromEntries(failed),
    }
  } catch (error) {
    dropPlan(database, plan)
    throw error
  }
}

/** Finishes copying that was interrupted. Files that have already arrived stay. */
export async function resumeCopying(tools: FileTools, plan: Plan, folder: string, project?: Project): Promise<void> {
  const { database, fileWorker } = tools
  if (!(await isFolder(folder))) return
  const wanted = [...partsOf<Copying>(database, plan)]
  try {
    const failures = await fileWorker.run(
      'copyFiles',
      wanted.map(one => filesToCopy(folder, one, true)),
    )
    const arrived = wanted.filter(({ id }) => !failures.has(id))
    if (project) await joinProject(tools, project, arrived, plan)
  } finally {
    dropPlan(database, plan)
  }
}

function filesToCopy(folder: string, { id, from, path, types }: Copying, again: boolean): CopiedImage {
  const target = filesAt(folder, path, types)
  const files = filesAt(folder, from, types).map((file, at) => ({ from: file.path, to: target[at]!.path }))
  return { id, files, again }
}

async function joinProject(tools: FileTools, project: Project, copies: Copying[], plan: Plan): Promise<void> {
  const { database, events, previews, projects } = tools
  for (const { image, id } of copies) {
    const [own, former] = [previews.files(project.id, id), previews.files(project.id, image)]
    await mkdir(dirname(own.preview), { recursive: true })
    for (const kind of ['preview', 'thumb'] as const)
      await copyFile(former[kind], own[kind], constants.COPYFILE_FICLONE).catch(() => {}) // made again when a page needs it
  }
  database.change(() => {
    for (const { image, id, path, types } of copies) {
      const own = JSON.stringify(types.filter(type => !type.includes('.')))
      const copy = { ...findImage(database, image)!, id, path, types: own }
      const columns = Object.keys(copy)
      database.run(
        `insert into images (${columns.join(', ')}) values (${columns.map(() => '?').join(', ')})`,
        ...Object.values(copy),
      )
      sharePrints(database, image, id)
      database.run(
        `insert into faces (id, image, position, face, descriptor, person)
          select lower(hex(randomblob(16))), ?, position, face, descriptor, person from faces where image = ?`,
        id,
        image,
      )
    }
    dropPlan(database, plan)
    projects.grow(project, copies.length)
  })
  const relationships = { project: { data: { type: 'project', id: project.id } } }
  for (const { id } of copies) {
    const copy = findImage(database, id)!
    events.send('project_asset_added', {
      data: { ...asAsset(copy, project.attributes.path), relationships },
      included: [asScene(copy) ?? []].flat(),
    })
  }
}
