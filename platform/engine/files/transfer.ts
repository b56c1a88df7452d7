import { findImage, fullPath, pathBelow, typesOfOthers } from '../records/images.ts'
import type { Project } from '../records/projects.ts'
import { inTurns } from '../turns.ts'
import { findChanged } from './changedPhotographs.ts'
import { copyImages, type Transferred } from './copying.ts'
import type { NewPlace } from './fileWorker/places.ts'
import { CHANGED } from './problems.ts'
import { renameFiles } from './renaming.ts'
import type { FileTools, FileToolsAndScans } from './tools.ts'

interface ImageToTransfer {
  id: string
  destination: string
}
interface Transfer {
  /** The id of the request. */
  id: string
  isCopy: boolean
  wanted: ImageToTransfer[]
  /** Whether to continue. It is asked before each group of images. */
  goesOn: () => boolean
}

/**
 * How many images are moved or copied together. Larger groups are faster, but cancelling has to wait for a whole group.
 */
const TOGETHER = { copy: 20, move: 100 }

/** Moves or copies images, and reports the progress. An image whose new name is taken gets a number behind it. */
export async function transferImages(
  engine: FileToolsAndScans,
  project: Project,
  { id, isCopy, wanted, goesOn }: Transfer,
) {
  const all: Transferred = { arrived: {}, failed: {} }
  const count = isCopy ? TOGETHER.copy : TOGETHER.move
  for (let at = 0; at < wanted.length && goesOn(); at += count) {
    const some = wanted.slice(at, at + count)
    const { arrived, failed } = await inTurns(engine.projects.around(project.id), () =>
      transferSome(engine, project, some, isCopy),
    ).catch(error => ({ arrived: {}, failed: Object.fromEntries(some.map(({ id }) => [id, reason(error)])) }))
    Object.assign(all.arrived, arrived)
    Object.assign(all.failed, failed)
    for (const [image, why] of Object.entries(failed)) console.error(`Image ${image} cannot be moved or copied: ${why}`)
    const completed = Object.keys(all.arrived).length
    const attributes = { request_id: id, completed, failed: Object.keys(all.failed).length, total: wanted.length }
    engine.events.send('movecopy_progress', { data: { type: 'movecopy', id, attributes } })
  }
  const { arrived, failed } = all
  const attributes = { copied: isCopy ? arrived : {}, moved: isCopy ? [] : Object.keys(arrived), failed }
  engine.events.send('movecopy_complete', { data: { type: 'movecopy', id, attributes } })
}

async function transferSome(
  engine: FileToolsAndScans,
  project: Project,
  wanted: ImageToTransfer[],
  isCopy: boolean,
): Promise<Transferred> {
  const folder = project.attributes.path
  const done: Transferred = { arrived: {}, failed: {} }
  const ids = wanted.map(({ id }) => id)
  const changed = await findChanged(engine, project, ids)
  const others = typesOfOthers(engine.database, ids)
  const known = wanted.flatMap(({ id, destination }) => {
    const image = findImage(engine.database, id)
    const isKnown = image?.project === project.id
    if (isKnown && !changed.has(id))
      return { id, from: fullPath(folder, image.path), to: destination, others: others.get(id) }
    done.failed[id] = isKnown ? CHANGED.detail : 'This image is not in the project'
    return []
  })
  const places = await engine.fileWorker.run('findPlaces', { images: known, isCopy })
  const leaving: (NewPlace & { id: string; from: string; path: string })[] = []
  for (const [at, place] of places.entries()) {
    const { id, from } = known[at]!
    const path = pathBelow(folder, place.to)
    const there = place.isThere && imageAt(engine, project, path)
    if (there) done.arrived[id] = there
    else if (!place.types.length) done.failed[id] = 'The files of this image are missing'
    else leaving.push({ ...place, id, from: pathBelow(folder, from), path })
  }
  if (!leaving.length) return done
  if (isCopy) {
    const { arrived, failed } = await copyImages(engine, project, leaving)
    return { arrived: { ...done.arrived, ...arrived }, failed: { ...done.failed, ...failed } }
  }
  const move = (some: typeof leaving) => renameFiles(engine, { id: project.id, folder }, some)
  const isDone = !(await move(leaving))
  for (const image of leaving) {
    const failure = isDone ? undefined : await move([image]) // one failure had stopped the whole group
    if (failure) done.failed[image.id] = failure.detail
    else done.arrived[image.id] = image.id
  }
  return done
}

const imageAt = ({ database }: FileTools, { id }: Project, path: string) =>
  database.get<{ id: string }>('select id from images where project = ? and path = ? and gone = 0', id, path)?.id
const reason = (error: unknown) => (error instanceof Error ? error.message : String(error))
