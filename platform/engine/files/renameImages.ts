import { composed } from '../../disk.ts'
import type { Input } from '../contract.ts'
import type { Database } from '../records/database.ts'
import { findImages, pathBelow } from '../records/images.ts'
import type { Project } from '../records/projects.ts'
import { resource, text } from '../requests/check.ts'
import { Refusal } from '../requests/refusal.ts'
import { plainId } from '../requests/router.ts'
import { inSlices } from '../turns.ts'
import { findChanged } from './asRead.ts'
import type { Wanted } from './hand/renaming.ts'
import { fullPathOf } from './paths.ts'
import { CHANGED, type Failure } from './problems.ts'
import { renameFiles } from './renaming.ts'
import type { FileToolsAndScans } from './tools.ts'

type NewName = Input<'renameAssets'>['body']['data'][number]

/** What a page asked for, in the project's turn: others may just have got other names. */
export async function renameImages(engine: FileToolsAndScans, project: Project, names: NewName[]): Promise<void> {
  const wanted = await findWanted(engine.database, project, names)
  await checkNames(engine.database, project, wanted)
  const ids = wanted.map(({ id }) => id)
  if ((await findChanged(engine, project, ids)).size) throw refusal(CHANGED)
  const failure = await renameFiles(engine, { id: project.id, folder: project.attributes.path }, wanted)
  if (!failure) return
  engine.scans.lookAgain(project) // another program has been there
  throw refusal(failure)
}

async function findWanted(database: Database, project: Project, names: NewName[]): Promise<Wanted[]> {
  const wanted: Wanted[] = []
  await inSlices(names, undefined, slice => {
    const ids = slice.map(given => plainId(text(resource(given).id, 'id')))
    const known = new Map(findImages(database, ids, 'images.id, project, images.path').map(image => [image.id, image]))
    for (const [at, id] of ids.entries()) {
      const image = known.get(id)
      if (image?.project !== project.id) throw new Refusal(404, 'This image does not exist')
      const destination = fullPathOf(slice[at]!.attributes.path)
      const path = pathBelow(project.attributes.path, destination).replace(/[^/]+$/, composed) // some are pasted
      if (path.startsWith('.')) throw new Refusal(400, 'Images cannot go there', { detail: destination })
      wanted.push({ id, from: image.path, path })
    }
  })
  return wanted
}

/** Two images under one name would become one at the next scan. */
async function checkNames(database: Database, project: Project, wanted: Wanted[]): Promise<void> {
  const ids = new Set(wanted.map(({ id }) => id))
  const names = new Set<string>()
  await inSlices(wanted, undefined, slice => {
    const taken = database.all<{ id: string; path: string }>(
      `select images.id, images.path from json_each(?) as wanted cross join images on images.path = wanted.value
        where project = ? and gone = 0`,
      JSON.stringify(slice.map(({ path }) => path)),
      project.id,
    )
    const other = taken.find(({ id }) => !ids.has(id))?.path
    const twice = slice.find(({ path }) => names.size === names.add(path.toLowerCase()).size)?.path
    const detail = other ?? twice
    if (detail) throw refusal({ problem: 'nameTaken', detail })
  })
}

function refusal({ problem, detail }: Failure): Refusal {
  return new Refusal(409, 'The files could not be renamed', { detail, meta: { problem } })
}
