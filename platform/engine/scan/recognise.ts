// Finds out whose photographs are in a folder: cards and "Import" folders have the same path for every shoot. This runs
// in a thread of its own.

import { listShots, shownType } from '../folders/photographs.ts'
import { readCaptureTimes } from '../pictures/read/captureTimes.ts'
import {
  compareFiles,
  type KnownImage,
  knownImagesOf,
  leftImagesOf,
  notesIn,
  type ProjectFolder,
} from '../prints/folder.ts'
import { type FoundFiles, KnownPrints } from '../prints/known.ts'
import { keyOf, tellsChanges } from '../prints/notes.ts'
import { snapshot } from '../records/database.ts'
import { DECIDED_AT, MOSTLY_DECIDED_AT } from '../records/decisionsInFiles.ts'
import { DELETED, fullPath } from '../records/images.ts'
import { looksLike } from './looks.ts'

export type FolderContents = 'its own' | 'others' | 'nothingFound' | 'unreadable'

/** How many photographs of a folder are compared. They stand for all. */
const SAMPLE = 100
const SAMPLE_TO_READ = 20
/**
 * Protected photographs stay on a card when all others are deleted. One in this many does not make it the same shoot.
 */
const LEFT_BEHIND = 50

/** Returns whether a folder holds photographs of this shoot, or only those of another one. */
export async function folderContents(where: ProjectFolder): Promise<FolderContents> {
  const known = knownImagesOf(where)
  const staying = known.filter(({ gone }) => gone !== DELETED)
  if (!staying.length) return 'its own' // new, or all of its photographs were moved away or deleted
  const { sample, count, unreadable } = await sampleOf(where.folder, known)
  if (!sample.length) return unreadable.includes('') ? 'unreadable' : 'nothingFound'
  const expected = staying.filter(({ gone }) => !gone).length || staying.length
  const isOwn = (share: number) => share * count * LEFT_BEHIND > Math.min(expected, count)
  const prints = new KnownPrints([...known, ...leftImagesOf(where)])
  const isKnown = ({ path, notes }: FoundFiles) => Object.values(notes).some(note => prints.ownersOf(note, path).length)
  return isOwn(sample.filter(isKnown).length / sample.length) || isOwn(await shareSavedAnew(where, known, sample))
    ? 'its own'
    : 'others'
}

/**
 * Returns the shoot that has most of its photographs here. If somebody copied it, several have: those whose very files these
 * are count, or else the most complete one, or else the one that was decided about later. Returns several if all this does not
 * tell them apart, the likeliest first.
 */
export async function shootsIn({ database, folder }: Omit<ProjectFolder, 'project'>): Promise<string[]> {
  const { sample, count } = await sampleOf(folder, [])
  const find = (condition: string, values: unknown[]) => [
    ...snapshot<{ project: string; place: number; size: number }>(
      database,
      `select project, rank() over (order by count(distinct images.id) desc, ${MOSTLY_DECIDED_AT} desc,
          (select max(${DECIDED_AT}) from images as its where its.project = images.project) desc) as place,
          (select count(*) from images as its where its.project = images.project and gone = 0) as size
        from json_each(?) as wanted cross join images on ${condition} group by project
        having 2 * count(distinct images.id) > ?
          and 2 * ? > size
        order by place`,
      JSON.stringify(values),
      sample.length,
      count,
    ),
  ]
  const notes = sample.flatMap(({ notes }) => Object.values(notes))
  const has = (print: string) => `images.id in (select image from prints where print = ${print})`
  // Renaming or moving a folder does not change the files in it. Their copies are changed later.
  const changes = notes.filter(tellsChanges).map(note => [keyOf(note), note.ctimeMs])
  const isNoted = 'wanted.value ->> 1 in (select value ->> 2 from json_each(stamp))'
  const moved = find(`${has('wanted.value ->> 0')} and ${isNoted}`, changes)
  // Shoots of the folders around this one have the same files, but more of them.
  const distance = ({ size }: (typeof moved)[number]) => Math.abs(size - count)
  if (moved.length) return moved.sort((one, other) => distance(one) - distance(other)).map(({ project }) => project)
  const same = find(has('wanted.value'), notes.map(keyOf))
  if (same.length) return same.filter(({ place }) => place === 1).map(({ project }) => project)

  // If all photographs were retouched or converted, only their capture times are left for comparing.
  const times = await readCaptureTimes(sample.map(files => shownFile(folder, files)))
  const sameSeconds = find('captured_at >= wanted.value and captured_at < wanted.value + 1000', [...times.values()])
  const own: string[] = []
  for (const { project } of sameSeconds) {
    const where = { database, project, folder }
    // A colleague may have taken photographs in the same seconds. Then hardly any of the moments are the same.
    if ((await shareSavedAnew(where, knownImagesOf(where), sample)) > 0.5) own.push(project)
  }
  return own
}

/** Returns which share of a sample belongs to a shoot if all its photographs may have been retouched or converted. */
async function shareSavedAnew({ database, project, folder }: ProjectFolder, known: KnownImage[], sample: FoundFiles[]) {
  const few = evenly(sample, SAMPLE_TO_READ)
  const contents = await compareFiles(folder, known, few, false)
  // Scans tell no time, and those of the next shoot may have the same names: only their looks tell them apart.
  const scans = snapshot<{ path: string; hash: string | null }>(
    database,
    `select path, findings ->> '$.hash' as hash from images
      where project = ? and captured_at is null and gone <> ${DELETED}`,
    project,
  )
  const hashes = new Map(Array.from(scans, ({ path, hash }) => [path, hash]))
  const areOwn = await Promise.all(
    few.map(files => contents.mayBeKnown(files.path) && looksLike(shownFile(folder, files), hashes.get(files.path))),
  )
  return areOwn.filter(Boolean).length / few.length
}

const shownFile = (folder: string, { path, notes }: FoundFiles): string =>
  `${fullPath(folder, path)}.${shownType(Object.keys(notes))}`

/**
 * Returns a sample of a folder. If most of it has gone since it was listed, another program is renaming the files:
 * tries again.
 */
async function sampleOf(folder: string, known: KnownImage[]) {
  for (let tries = 1; ; tries++) {
    const { shots, unreadable } = await listShots(folder)
    const listed = evenly(shots, SAMPLE)
    const sample = await notesIn(folder, listed, known)
    if (2 * sample.length >= listed.length || tries === MOST_TRIES) return { sample, count: shots.length, unreadable }
  }
}
const MOST_TRIES = 5

/**
 * Returns `count` items, spread over the whole list at uneven distances, because every second file may be an export.
 */
function evenly<Item>(items: Item[], count: number): Item[] {
  if (items.length <= count) return items
  const distance = items.length / count
  return Array.from({ length: count }, (_, at) => items[Math.floor((at + ((at * 0.618) % 1)) * distance)]!)
}
