// Whose photographs lie in a folder: cards and "Import" folders have the same path for every shoot. For a thread of its own.

import { listShots } from '../folders/photographs.ts'
import { tellBurstsApart } from '../prints/bursts.ts'
import { type Known, knownIn, notesIn, withoutStrangers } from '../prints/lying.ts'
import { keyOf, sizeAndTime } from '../prints/notes.ts'
import { type Shot, whoLies } from '../prints/whoLies.ts'
import { snapshot } from '../records/database.ts'
import { DELETED } from '../records/images.ts'

export type Lying = 'its own' | 'others' | 'nothingFound' | 'unreadable'

/** Photographs of a folder that are looked at: they stand for all. */
const SAMPLE = 100
const SAMPLE_TO_READ = 20
/** Cards keep protected photographs when all others are deleted: one in so many does not make it the same shoot. */
const LEFT_BEHIND = 50

type Where = Record<'database' | 'project' | 'folder', string>

/** Whether a folder holds photographs of this shoot, or only those of another one. */
export async function whatLiesIn(where: Where): Promise<Lying> {
  const known = knownIn(where)
  const staying = known.filter(({ gone }) => gone !== DELETED)
  if (!staying.length) return 'its own' // new, or all of its photographs were moved away or deleted
  const { sample, count, unreadable } = await sampleOf(where.folder, known)
  if (!sample.length) return unreadable.includes('') ? 'unreadable' : 'nothingFound'
  await tellBurstsApart(where.folder, known, evenly(sample, SAMPLE_TO_READ))
  const expected = staying.filter(({ gone }) => !gone).length || staying.length
  const isOwn = (share: number) => share * count * LEFT_BEHIND > Math.min(expected, count)
  return isOwn(await ownShare(where.folder, known, sample, isOwn)) ? 'its own' : 'others'
}

/** Shoots that have most of their photographs here, the likeliest first. */
export async function shootsLyingIn({ database, folder }: Omit<Where, 'project'>): Promise<string[]> {
  const { sample, count } = await sampleOf(folder, [])
  const notes = sample.map(shot => Object.values(shot.notes))
  const keys = notes.flatMap(its => its.map(keyOf))
  const areMost = ({ here, expected }: Found) => 2 * here > sample.length && 2 * count > expected
  const found = snapshot<Found>(
    database,
    `select project, count(*) as here, (${expected}) as expected from images
      where id in (select image from prints where print in (select value from json_each(?)))
        or stamp in (select value from json_each(?)) group by project order by here desc`,
    JSON.stringify(keys),
    JSON.stringify(
      notes.map(its => its.map(sizeAndTime).join(' ')).flatMap(stamp => [stamp, `${stamp} and a side file`]),
    ), // of earlier versions
  )
  const owners = async (likely: Iterable<Found>) => {
    const own: string[] = []
    for (const { project } of [...likely].filter(areMost))
      if ((await ownShare(folder, knownIn({ database, project }), sample)) > 0.5) own.push(project)
    return own
  }
  // Photographs in one frame begin alike, also those of the next event.
  const areFramed = 2 * new Set(keys).size < keys.length
  const same = areFramed ? await owners(found) : [...found].filter(areMost).map(({ project }) => project)
  if (same.length) return same

  // All may have been edited in their places. Cameras give the same names again and again: the photographs have to be read.
  const named = snapshot<Found>(
    database,
    `select images.project, count(*) as here, (${expected}) as expected
      from projects cross join json_each(?) as wanted
        cross join images on images.project = projects.id and images.path = wanted.value
      where gone = 0 group by images.project order by here desc`,
    JSON.stringify(sample.map(({ path }) => path)),
  )
  return await owners(named)
}
interface Found {
  project: string
  /** Of the sample. */
  here: number
  /** In the whole shoot. */
  expected: number
}
const expected = 'select count(*) from images as all_of_it where all_of_it.project = images.project and gone = 0'

/** How many of them belong to a shoot. Those that were edited in their places are only read where the others do not do. */
async function ownShare(
  folder: string,
  known: Known[],
  sample: Shot[],
  isEnough = (_: number) => false,
): Promise<number> {
  const found = whoLies(known, sample)
  const own = found.filter(({ image }) => image).length
  const edited = evenly(
    found.filter(({ perhaps }) => perhaps),
    SAMPLE_TO_READ,
  )
  if (!edited.length || isEnough(own / found.length)) return own / found.length
  const same = (await withoutStrangers(folder, edited)).filter(({ image }) => image).length
  const perhaps = found.filter(({ perhaps }) => perhaps).length
  return (own + (same / edited.length) * perhaps) / found.length
}

/** Another program may be just giving them other names: where most have gone since they were listed, they are listed again. */
async function sampleOf(folder: string, known: Known[]) {
  for (let tries = 1; ; tries++) {
    const { shots, unreadable } = await listShots(folder)
    const listed = evenly(shots, SAMPLE)
    const sample = await notesIn(folder, listed, known)
    if (2 * sample.length >= listed.length || tries === MOST_TRIES) return { sample, count: shots.length, unreadable }
  }
}
const MOST_TRIES = 5

/** As many of them, from the first to the last. */
function evenly<Item>(items: Item[], count: number): Item[] {
  const step = Math.max(1, items.length / count)
  return Array.from({ length: Math.min(count, items.length) }, (_, at) => items[Math.floor(at * step)]!)
}
