// Finds out whose photographs are in a folder: cards and "Import" folders have the same path for every shoot. This runs
// in a thread of its own.

import { isPhotograph, listShots, shownType } from '../folders/photographs.ts'
import { readable } from '../folders/readable.ts'
import { readMetadata } from '../pictures/metadata.ts'
import { readCaptureTimes } from '../pictures/read/captureTimes.ts'
import { type KnownImage, knownImagesOf, notesIn, type ProjectFolder } from '../prints/folder.ts'
import { type FoundFiles, isSameCamera, isSameMoment, KnownPrints } from '../prints/match.ts'
import { keyOf } from '../prints/notes.ts'
import { snapshot } from '../records/database.ts'
import { DELETED, fullPath } from '../records/images.ts'
import { looksLike } from './looks.ts'

export type FolderContents = 'its own' | 'others' | 'nothingFound' | 'unreadable'

/** How many photographs of a folder are compared. They stand for all. */
const SAMPLE = 100
const SAMPLE_TO_READ = 20
/** Protected photographs stay on a card when all others are deleted. One in this many does not make it the same shoot. */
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
  return isOwn(await ownShare(where, known, sample, isOwn)) ? 'its own' : 'others'
}

/** Returns the shoots that have most of their photographs here, the likeliest first. */
export async function shootsIn({ database, folder }: Omit<ProjectFolder, 'project'>): Promise<string[]> {
  const { sample, count } = await sampleOf(folder, [])
  const find = (condition: string, values: unknown[]) => {
    const here = 'count(distinct images.id)'
    const expected = 'select count(*) from images as all_of_it where all_of_it.project = images.project and gone = 0'
    const found = snapshot<{ project: string; here: number; expected: number }>(
      database,
      `select project, ${here} as here, (${expected}) as expected
        from json_each(?) as wanted cross join images on ${condition} group by project order by here desc`,
      JSON.stringify(values),
    )
    const areMost = ({ here, expected }: { here: number; expected: number }) =>
      2 * here > sample.length && 2 * count > expected
    return [...found].filter(areMost).map(({ project }) => project)
  }
  const keys = sample.flatMap(({ notes }) => Object.values(notes).map(keyOf))
  const same = find('images.id in (select image from prints where print = wanted.value)', keys)
  if (same.length) return same

  // If all photographs were retouched or converted, only their capture times are left for comparing.
  const times = await readCaptureTimes(sample.map(files => shownFile(folder, files)))
  const sameSeconds = find('captured_at >= wanted.value and captured_at < wanted.value + 1000', [...times.values()])
  const own: string[] = []
  for (const project of sameSeconds) {
    const where = { database, project, folder }
    if ((await ownShare(where, knownImagesOf(where), sample)) > 0.5) own.push(project)
  }
  return own
}

/** Returns which share of a sample belongs to a shoot. Reads capture times only if comparing prints is not enough. */
async function ownShare(
  { database, project, folder }: ProjectFolder,
  known: KnownImage[],
  sample: FoundFiles[],
  isEnough = (_share: number) => false,
): Promise<number> {
  const prints = new KnownPrints(known)
  const isKnown = ({ path, notes }: FoundFiles) =>
    Object.values(notes).some(note => prints.ownersOf(note, path).length > 0)
  const others = sample.filter(files => !isKnown(files))
  const share = 1 - others.length / sample.length
  if (!others.length || isEnough(share)) return share
  const asked = evenly(others, SAMPLE_TO_READ).map(({ path, notes }) => ({
    path,
    file: readable(`${fullPath(folder, path)}.${shownType(Object.keys(notes))}`),
  }))
  const metadata = await readMetadata(asked.map(({ file }) => file))
  // What a photograph shows only counts if it told no time before: else another program has removed its metadata.
  const looks = new Map(
    Array.from(
      snapshot<{ path: string; hash: string | null }>(
        database,
        `select images.path, case when captured_at is null then findings ->> '$.hash' end as hash from json_each(?) as wanted
          cross join images on project = ? and images.path = wanted.value where gone <> ${DELETED}`,
        JSON.stringify(asked.map(({ path }) => path)),
        project,
      ),
      ({ path, hash }) => [path, hash],
    ),
  )
  let own = 0
  for (const { path, file } of asked) {
    const { capturedAt, shot } = metadata.get(file)!
    const isOwn = capturedAt
      ? known.some(
          photograph =>
            isSameMoment(photograph.moments, [capturedAt]) &&
            (photograph.path === path || isSameCamera(photograph, shot)),
        )
      : looks.has(path) && (await looksLike(file, looks.get(path)!))
    if (isOwn) own++
  }
  return share + (1 - share) * (own / asked.length)
}

const shownFile = (folder: string, { path, notes }: FoundFiles): string =>
  `${fullPath(folder, path)}.${shownType(Object.keys(notes).filter(isPhotograph))}`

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

/** Returns `count` items, spread over the whole list at uneven distances, because every second file may be an export. */
function evenly<Item>(items: Item[], count: number): Item[] {
  const step = Math.max(1, items.length / count)
  const chosen = (at: number) => Math.floor((at + ((at * 0.618) % 1)) * step)
  return Array.from({ length: Math.min(count, items.length) }, (_, at) => items[step > 1 ? chosen(at) : at]!)
}
