import { composed } from '../../disk.ts'
import type { Input } from '../contract.ts'
import type { Database } from '../records/database.ts'
import { findImages, pathBelow } from '../records/images.ts'
import type { Project } from '../records/projects.ts'
import { resource, text } from '../requests/check.ts'
import { Refusal } from '../requests/refusal.ts'
import { plainId } from '../requests/router.ts'
import { inSlices } from '../turns.ts'
import { findChanged } from './changedPhotographs.ts'
import type { ImageToRename } from './fileWorker/renaming.ts'
import { fullPathOf } from './paths.ts'
import { CHANGED, type Failure } from './problems.ts'
import { renameFiles } from './renaming.ts'
import type { FileToolsAndScans } from './tools.ts'

type NewName = Input<'renameAssets'>['body']['data'][number]

/**
 * Renames images as a page has asked. Call it in the project's turn, because an earlier request may still be renaming
 * them.
 */
export async function renameImages(engine: FileToolsAndScans, project: Project, names: NewName[]): Promise<void> {
  const wanted = await findWanted(engine.database, project, names)
  await expectFree(engine.database, project, wanted)
  const ids = wanted.map(({ id }) => id)
  if ((await findChanged(engine, project, ids)).size) throw refusal(CHANGED)
  const failure = await renameFiles(engine, { id: project.id, folder: project.attributes.path }, wanted)
  if (!failure) return
  engine.scans.lookAgain(project) // another program has changed the folder
  throw refusal(failure)
}

async function findWanted(database: Database, project: Project, names: NewName[]): Promise<ImageToRename[]> {
  const wanted: ImageToRename[] = []
  await inSlices(names, undefined, slice => {
    const ids = slice.map(given => plainId(text(resource(given).id, 'id')))
    const known = new Map(findImages(database, ids, 'images.id, project, images.path').map(image => [image.id, image]))
    for (const [at, id] of ids.entries()) {
      const image = known.get(id)
      if (image?.project !== project.id) throw new Refusal(404, 'This image does not exist')
      const destination = fullPathOf(slice[at]!.attributes.path)
      const path = pathBelow(project.attributes.path, destination).replace(/[^/]+$/, composed) // pasted names may be decomposed
      if (path.startsWith('.')) throw new Refusal(400, 'Images cannot go there', { detail: destination })
      wanted.push({ id, from: image.path, path })
    }
  })
  return wanted
}

/**
 * Refuses names of other images. A RAW file and a JPEG of the same name can be two photographs: if only one of them is
 * renamed, the name is not free.
 */
async function expectFree(database: Database, project: Project, wanted: ImageToRename[]): Promise<void> {
  const ids = new Set(wanted.map(({ id }) => id))
  await inSlices(wanted, undefined, slice => {
    const listed = database.all<{ id: string; path: string }>(
      `select images.id, images.path from json_each(?) as wanted cross join images on images.path = wanted.value
        where project = ? and gone = 0`,
      JSON.stringify(slice.map(({ path }) => path)),
      project.id,
    )
    const other = listed.find(({ id }) => !ids.has(id))
    if (other) throw refusal({ problem: 'nameTaken', detail: other.path })
  })
}

function refusal({ problem, detail }: Failure): Refusal {
  return new Refusal(409, 'The files could not be renamed', { detail, meta: { problem } })
}
