import { constants } from 'node:fs'
import { copyFile, mkdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { isFolder } from '../../files.ts'
import { asAsset, asScene, filesAt, findImage } from '../records/images.ts'
import { newId, type Project } from '../records/projects.ts'
import type { Tools } from '../scan/stage.ts'
import { beginPlan, dropPlan, enterStep, keepParts, type Plan, partsOf } from './plans.ts'

interface Copying {
  /** The image that is copied, and where it lies below the project's folder. */
  image: string
  from: string
  /** The same of the copy. */
  id: string
  path: string
  /** Extensions, those of side files that bear the whole name of a photograph included ("NEF.xmp"). */
  types: string[]
}

/** The copy is an image of its own, with all that is known and decided about the first. Gives its id. */
export async function copyImage(tools: Tools, project: Project, given: Omit<Copying, 'id'>): Promise<string> {
  const { database, hand } = tools
  const wanted = { ...given, id: newId() }
  const folder = project.attributes.path
  const plan = beginPlan(database, 'copy', project.id, folder)
  await keepParts(database, plan, [JSON.stringify(wanted)])
  enterStep(database, plan, 'copy')
  try {
    await hand.run('copyFiles', { files: filesToCopy(folder, wanted), again: false })
  } catch (error) {
    dropPlan(database, plan)
    throw error
  }
  await joinProject(tools, project, wanted, plan)
  return wanted.id
}

/** One that was interrupted: what has arrived stays, the rest follows. */
export async function resumeCopying(tools: Tools, plan: Plan, folder: string, project?: Project): Promise<void> {
  const { database, hand } = tools
  if (!(await isFolder(folder))) return
  const [wanted] = partsOf<Copying>(database, plan)
  try {
    await hand.run('copyFiles', { files: filesToCopy(folder, wanted!), again: true })
    if (project) await joinProject(tools, project, wanted!, plan)
  } finally {
    dropPlan(database, plan)
  }
}

function filesToCopy(folder: string, { from, path, types }: Copying): { from: string; to: string }[] {
  const target = filesAt(folder, path, types)
  return filesAt(folder, from, types).map((file, at) => ({ from: file.path, to: target[at]!.path }))
}

async function joinProject(tools: Tools, project: Project, wanted: Copying, plan: Plan): Promise<void> {
  const { image, id, path } = wanted
  const { database, events, previews, projects } = tools
  const [own, former] = [previews.files(project.id, id), previews.files(project.id, image)]
  await mkdir(dirname(own.preview), { recursive: true })
  for (const kind of ['preview', 'thumb'] as const)
    await copyFile(former[kind], own[kind], constants.COPYFILE_FICLONE).catch(() => {}) // made again when asked for
  database.change(() => {
    const types = JSON.stringify(wanted.types.filter(type => !type.includes('.')))
    const copy = { ...findImage(database, image)!, id, path, types }
    const columns = Object.keys(copy)
    database.run(
      `insert into images (${columns.join(', ')}) values (${columns.map(() => '?').join(', ')})`,
      ...Object.values(copy),
    )
    database.run(
      `insert into faces (id, image, position, face, descriptor, person)
        select lower(hex(randomblob(16))), ?, position, face, descriptor, person from faces where image = ?`,
      id,
      image,
    )
    dropPlan(database, plan)
    projects.grow(project, 1)
  })
  const relationships = { project: { data: { type: 'project', id: project.id } } }
  const copy = findImage(database, id)!
  events.send('project_asset_added', {
    data: { ...asAsset(copy, project.attributes.path), relationships },
    included: [asScene(copy) ?? []].flat(),
  })
}
