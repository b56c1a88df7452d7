import { ProjectStatus, RAW_EXTENSIONS, SCAN_PROBLEMS } from '../contract.ts'
import { listShots, type Shot } from '../folders/photographs.ts'
import type { FoundPhotograph } from '../prints/folder.ts'
import { notesOf } from '../prints/notes.ts'
import { notePrints } from '../prints/record.ts'
import type { Database } from '../records/database.ts'
import type { ImageRow } from '../records/images.ts'
import { findCopies, hasLeftImages, takeBackLeftImages } from '../records/leftImages.ts'
import { newId } from '../records/projects.ts'
import { inSlices } from '../turns.ts'
import { findCaptureOrder } from './captureOrder.ts'
import { folderContentsInTurn, markAsAway } from './knownShoot.ts'
import { type Scan, stages } from './stage.ts'
import { shareWithHalf, takeOver } from './takeOver.ts'

interface Kept {
  /** The ids of images that are new on the list. */
  added: string[]
  /** Those of them that were never on it. */
  created: string[]
  /** Whether other images have changed files, which pages don't know yet. */
  areOthersChanged: boolean
}
type ListedImage = Pick<ImageRow, 'id' | 'path' | 'types' | 'gone' | 'status' | 'place' | 'taken' | 'captured_at'>

/**
 * Lists the photographs in the project's folder. Known images keep their stars and findings. Images whose files are
 * missing leave the list, but keep theirs, too, in case the files return. Returns the ids of new images, or undefined if
 * there is nothing to scan.
 */
export async function discover(scan: Scan, formerStatus: number): Promise<string[] | undefined> {
  const { engine, project, signal } = scan
  const { projects } = engine
  const { shots, unreadable } = await listShots(project.attributes.path, signal)
  for (const folder of unreadable) console.warn(`A folder cannot be read: ${project.attributes.path}/${folder}`)
  if ((await folderContentsInTurn(engine, project)) !== 'its own') {
    markAsAway(engine, project, formerStatus)
    return undefined
  }
  if (!shots.length) {
    // A shoot that was emptied stays one: its photographs may come back from the trash.
    projects.change(project, { status: formerStatus & ProjectStatus.Discovered ? formerStatus : ProjectStatus.Failed })
    projects.announce(project, SCAN_PROBLEMS[unreadable.includes('') ? 'unreadable' : 'nothingFound'])
    return undefined
  }

  const { created } = await keepShots(scan, shots, path => !unreadable.some(folder => path.startsWith(folder)))
  const counters = stages.map(stage => [`${stage}_processed`, 0])
  projects.change(project, {
    ...Object.fromEntries(counters),
    ...countImages(scan),
    available: true,
    status: ProjectStatus.Discovered,
  })
  projects.announce(project)
  return created
}

/**
 * Finds photographs that were added to a scanned folder. Images whose files are missing stay on the list until the
 * photographer refreshes the shoot.
 */
export async function discoverMore(scan: Scan): Promise<Kept> {
  const { shots } = await listShots(scan.project.attributes.path, scan.signal)
  return await keepShots(scan, shots, () => false)
}

export function countImages({ engine, project }: Scan): Record<string, number> {
  const kinds = engine.database.all<{ types: string; count: number }>(
    'select types, count(*) as count from images where project = ? and gone = 0 group by types',
    project.id,
  )
  const sum = (some: typeof kinds) => some.reduce((all, { count }) => all + count, 0)
  const count = sum(kinds)
  const isRaw = (type: string) => RAW_EXTENSIONS.includes(type.toUpperCase())
  const raw_count = sum(kinds.filter(({ types }) => (JSON.parse(types) as string[]).some(isRaw)))
  return { asset_count: count, raw_count, ...Object.fromEntries(stages.map(stage => [`${stage}_total`, count])) }
}

/** Saves which photographs are in the folder. `isMissing` tells whether an image that was not found leaves the list. */
async function keepShots(scan: Scan, shots: Shot[], isMissing: (path: string) => boolean): Promise<Kept> {
  const { project, signal } = scan
  const { database, workshop } = scan.engine
  const folder = project.attributes.path
  const { known, photographs } = await recognise(scan, shots)
  const byId = new Map(known.map(image => [image.id, image]))
  const imageOf = ({ image = '' }: FoundPhotograph) => byId.get(image)
  const read = photographs.filter(found => imageOf(found)?.status)
  const times = new Map(read.map(found => [found.path, takenAt(imageOf(found)!)]))
  const places = await findCaptureOrder(folder, shots, times, files => workshop.beside('readCaptureTimes', files))
  // Files that went missing since they were listed, perhaps with their drive, do not count as missing yet: the next
  // scan decides.
  const paths = new Set(photographs.map(({ path }) => path))
  const left = new Set(shots.flatMap(({ path }) => (paths.has(path) ? [] : path)))
  const added: string[] = []
  const created: string[] = []
  const changes: (() => void)[] = []
  let areOthersChanged = false
  for (const found of photographs) {
    const { path, half, stamp } = found
    const joined = found.joined?.filter(id => !left.has(byId.get(id)!.path)) ?? []
    const image = imageOf(found)
    const id = image?.id ?? newId()
    const types = JSON.stringify(found.types)
    const place = places.get(path)!
    const isSame = image?.path === path && image.types === types && !half && !joined.length
    if (!image) created.push(id)
    if (!image || image.gone) added.push(id)
    else if (!isSame) areOthersChanged = true
    else if (image.place === place && !stamp) continue
    changes.push(() => {
      if (!image)
        database.run("insert into images (id, project, path, types) values (?, ?, ?, '[]')", id, project.id, path)
      else if (image.path !== path) database.run(LEAVE_SIDE_FILE, found.sideFileLeft ?? null, id)
      // Before the update below, as this needs the files that it had.
      if (half) shareWithHalf(database, id, half)
      else takeOver(database, id, joined)
      const values = [path, types, place, stamp ?? null, id]
      database.run(
        'update images set gone = 0, path = ?, types = ?, place = ?, stamp = coalesce(?, stamp) where id = ?',
        ...values,
      )
      if (stamp) notePrints(database, id, notesOf({ stamp }))
    })
  }

  const present = new Set(photographs.map(({ image }) => image))
  const merged = new Set(photographs.flatMap(({ joined = [] }) => joined))
  for (const { id, gone, path } of known) {
    const isReplaced = paths.has(path) || merged.has(id) // by a photograph with its name, or by its other half
    if (gone || present.has(id) || left.has(path) || !(isReplaced || isMissing(path))) continue
    areOthersChanged = true
    changes.push(() => database.run('update images set gone = 1 where id = ? and gone = 0', id))
  }
  if (added.length || areOthersChanged) database.run('update projects set grouped = 0 where id = ?', project.id)
  await inSlices(changes, signal, slice =>
    database.note(() => {
      for (const change of slice) change()
    }),
  )
  return { added, created, areOthersChanged }
}

/**
 * Returns the project's images, and the photographs in its folder with their images. Images that were moved out of the
 * project are taken back if their photographs have been moved into a subfolder.
 */
async function recognise({ engine, project, signal, trustsTimes }: Scan, shots: Shot[]) {
  const { database, workshop } = engine
  const { id, attributes } = project
  const known = imagesOf(database, id)
  if (!known.length && !hasLeftImages(database, id)) return { known, photographs: shots as FoundPhotograph[] }
  const where = { database: database.file, project: id, folder: attributes.path, shots, trusting: trustsTimes }
  const photographs = await workshop.beside('findPhotographs', where)
  const ids = new Set(known.map(({ id }) => id))
  const back = photographs.flatMap(({ image }) => (image && !ids.has(image) ? image : []))
  const copies = await findCopies(database, back)
  await inSlices(back, signal, slice => database.note(() => takeBackLeftImages(database, slice, copies)))
  return { known: back.length ? imagesOf(database, id) : known, photographs }
}

const imagesOf = (database: Database, project: string): ListedImage[] =>
  database.all('select id, path, types, gone, status, place, taken, captured_at from images where project = ?', project)

/**
 * Remembers the side file that a renamed photograph left behind. Other programs may move it only seconds later. Until
 * then, it must not count for the photograph that has the old name now.
 */
const LEAVE_SIDE_FILE = `insert or replace into side_files_left
  select project, path, coalesce(?, told ->> '$.beside'), told ->> '$.side', id from images
    where id = ? and told ->> '$.beside' is not null and told ->> '$.side' is not null and told ->> '$.ofAnother' is null`

const takenAt = ({ taken, captured_at }: ListedImage) => (taken ? Date.parse(taken) : captured_at)
