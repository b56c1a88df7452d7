import { SCAN_PROBLEMS } from '../contract.ts'
import type { Database } from '../database.ts'
import { filesAt, findImages, fullPath, pathBelow } from '../images.ts'
import type { Project } from '../projects.ts'
import { Refusal } from '../refusal.ts'
import { inSlices, isFolder, type Tools } from '../scan/stage.ts'
import { nameTaken, onDisk } from './onDisk.ts'
import { asFailure } from './problems.ts'
import { type Renaming, renameFiles } from './renaming.ts'

interface NewName {
  id: string
  /** The full path, without extension. */
  destination: string
}

/** All images get their names, with all their files, or none does. Call it in the project's turn: it reads what lies where. */
export async function renameImages({ database }: Tools, project: Project, names: NewName[]): Promise<void> {
  const folder = project.attributes.path
  const renamings = await findWanted(database, project, names)
  await checkNames(database, project, renamings)
  const lying = onDisk()
  for (const renaming of renamings) {
    const { types, besides } = await lying(renaming.from)
    if (!types.length) throw await missing(folder, renaming.from)
    const all = [...types, ...besides]
    const target = filesAt(folder, renaming.path, all)
    renaming.types = JSON.stringify(types)
    renaming.files = all.map((type, at) => ({ from: `${renaming.from}.${type}`, to: target[at]!.path }))
  }
  const taken = await nameTaken(renamings.map(({ from, path }) => ({ from, to: fullPath(folder, path) })))
  if (taken) throw refusal('Another file has this name', { problem: 'nameTaken', detail: taken })
  try {
    await renameFiles(database, { id: project.id, folder }, renamings)
  } catch (error) {
    throw refusal('The files could not be renamed', asFailure(error))
  }
}

async function findWanted(database: Database, project: Project, names: NewName[]) {
  const folder = project.attributes.path
  const renamings: (Renaming & { from: string })[] = []
  await inSlices(names, undefined, slice => {
    const ids = slice.map(({ id }) => id)
    const known = new Map(findImages(database, ids, 'images.id, project, images.path').map(image => [image.id, image]))
    for (const { id, destination } of slice) {
      const image = known.get(id)
      if (image?.project !== project.id) throw new Refusal(404, 'This image does not exist')
      const path = pathBelow(folder, destination)
      if (path.startsWith('.')) throw new Refusal(400, 'Images cannot go there', { detail: destination })
      renamings.push({ id, path, from: fullPath(folder, image.path), types: '[]', files: [] })
    }
  })
  return renamings
}

/** Two images under one name would become one at the next scan. */
async function checkNames(database: Database, project: Project, renamings: Renaming[]): Promise<void> {
  const ids = new Set(renamings.map(({ id }) => id))
  const names = new Set<string>()
  await inSlices(renamings, undefined, slice => {
    const taken = database.all<{ id: string; path: string }>(
      `select images.id, images.path from json_each(?) as wanted cross join images on images.path = wanted.value
        where project = ? and gone = 0`,
      JSON.stringify(slice.map(({ path }) => path)),
      project.id,
    )
    const other = taken.find(({ id }) => !ids.has(id))?.path
    const twice = slice.find(({ path }) => names.size === names.add(path.toLowerCase()).size)?.path
    const detail = other ?? twice
    if (detail) throw refusal('Two images would have the same name', { problem: 'nameTaken', detail })
  })
}

async function missing(folder: string, image: string): Promise<Refusal> {
  return (await isFolder(folder))
    ? refusal('Files of these images are missing', { problem: 'missing', detail: image })
    : refusal(SCAN_PROBLEMS.folderAway, { problem: 'folderAway', detail: folder })
}

function refusal(title: string, { problem, detail }: ReturnType<typeof asFailure>): Refusal {
  return new Refusal(409, title, { detail, meta: { problem } })
}
