// Whose photographs lie in a folder: cards and "Import" folders have the same path for every shoot. For a thread of its own.

import { photographsOf, stampShift, withSideFile } from '../../stamp.ts'
import { differentBits, hashOf } from '../pictures/find/hash.ts'
import type { PictureSource } from '../pictures/types.ts'
import { snapshot } from '../records/database.ts'
import { DELETED, filesOf, fullPath, type ImageRow } from '../records/images.ts'
import { listShots, type Shot, shownType } from './folder.ts'
import { readable } from './readable.ts'
import { readShots, stampOf, type ToldShot } from './shots.ts'

export type Lying = 'its own' | 'others' | 'nothingFound' | 'unreadable'

/** Photographs of a folder that are looked at: they stand for all. */
const SAMPLE = 100
const SAMPLE_TO_READ = 20
/** Cards keep protected photographs when all others are deleted: one in so many does not make it the same shoot. */
const LEFT_BEHIND = 50

type Known = Pick<ImageRow, 'path' | 'stamp' | 'captured_at' | 'serial' | 'gone'> & { hash: string | null }
type Where = Record<'database' | 'project' | 'folder', string>

/** Whether a folder holds photographs of this shoot, or only those of another one. */
export async function whatLiesIn({ database, project, folder }: Where): Promise<Lying> {
  const { shots, unreadable } = await listShots(folder)
  const all = knownOf(database, project)
  const known = all.filter(({ gone }) => gone !== DELETED)
  if (!known.length) return 'its own' // new, or all of its photographs were moved away or deleted
  if (!shots.length) return unreadable.includes('') ? 'unreadable' : 'nothingFound'
  const sample = evenly(shots, SAMPLE)
  const expected = known.filter(image => !image.gone).length || known.length
  const isShoot = (own: number) => (own / sample.length) * shots.length * LEFT_BEHIND > Math.min(expected, shots.length)

  const stamps = new Set(all.flatMap(({ stamp }) => (stamp ? photographsOf(stamp) : [])))
  const unread = new Set(known.flatMap(({ path, stamp }) => (stamp === null ? path : [])))
  const lying = await stampsOf({ folder, shots: sample })
  const isOwn = ({ path }: Shot, at: number) => stamps.has(lying[at]!) || unread.has(path)
  const byPath = new Map(known.map(({ path, stamp }) => [path, stamp ?? '']))
  // A clock changes the times of all files alike: by hours alone, uncompressed photographs of any day would be the same.
  const shifts = Map.groupBy(sample, ({ path }, at) => stampShift(byPath.get(path) ?? '', lying[at]!))
  shifts.delete(Number.NaN)
  const shifted = new Set([...shifts.values()].find(({ length }) => 2 * length > sample.length))
  const strange = sample.filter((shot, at) => !isOwn(shot, at) && !shifted.has(shot))
  const own = sample.length - strange.length
  return isShoot(own) || isShoot(own + (await countSavedAnew(folder, strange, known))) ? 'its own' : 'others'
}

/**
 * Shoots that have most of their photographs here, the likeliest first: by their sizes and times, or else by when they were
 * taken. Clouds, backups and archives give files other times, and other programs write into them.
 */
export async function shootsLyingIn({ database, folder }: Omit<Where, 'project'>): Promise<string[]> {
  const { shots } = await listShots(folder)
  const sample = evenly(shots, SAMPLE)
  const stamps = await stampsOf({ folder, shots: sample })
  const found = snapshot<Found>(
    database,
    `select project, count(*) as here, (${expected}) as expected
      from images where stamp in (select value from json_each(?)) group by project order by here desc`,
    JSON.stringify(stamps.flatMap(stamp => [stamp, withSideFile(stamp)])),
  )
  const areMost = ({ here, expected }: Found) => 2 * here > sample.length && 2 * shots.length > expected
  const same = [...found].filter(areMost)
  if (same.length) return same.map(({ project }) => project)

  // Cameras give the same names again and again: the photographs themselves have to be read.
  const named = snapshot<Found>(
    database,
    `select images.project, count(*) as here, (${expected}) as expected
      from projects cross join json_each(?) as wanted
        cross join images on images.project = projects.id and images.path = wanted.value
      where gone = 0 group by images.project order by here desc`,
    JSON.stringify(sample.map(({ path }) => path)),
  )
  const taken: string[] = []
  for (const { project } of [...named].filter(areMost))
    if (2 * (await countSavedAnew(folder, shots, knownOf(database, project))) > shots.length) taken.push(project)
  return taken
}
interface Found {
  project: string
  /** Of the sample. */
  here: number
  /** In the whole shoot. */
  expected: number
}
const expected = 'select count(*) from images as all_of_it where all_of_it.project = images.project and gone = 0'

function knownOf(database: string, project: string): Known[] {
  const columns = "path, stamp, captured_at, serial, gone, findings ->> '$.hash' as hash"
  return [...snapshot<Known>(database, `select ${columns} from images where project = ?`, project)]
}

/** Other programs write into photographs. When these were taken stays the same, or was corrected alike for all. */
async function countSavedAnew(folder: string, shots: Shot[], known: Known[]): Promise<number> {
  const sample = evenly(shots, SAMPLE_TO_READ)
  const told = await readShots(sample.map(shot => ({ id: shot.path, files: filesOfShot(folder, shot), stamp: null })))
  const before = new Map(known.map(image => [image.path, image]))
  const taken = (at?: number | null, serial?: string | null) => `${at} ${serial ?? ''}`
  const times = new Set(known.map(({ captured_at, serial }) => taken(captured_at, serial)))
  const isSame = async ({ id, capturedAt, shot, source }: ToldShot) => {
    if (capturedAt !== undefined) return times.has(taken(capturedAt, shot.serial))
    const former = before.get(id)
    const { types } = sample.find(({ path }) => path === id)!
    const file = readable(`${fullPath(folder, id)}.${source.type ?? shownType(types)}`)
    return former?.captured_at === null && (await looksLike({ file, metadata: source }, former.hash))
  }
  const same = (await Promise.all(told.map(isSame))).filter(Boolean).length
  const corrections = Map.groupBy(
    told,
    ({ id, capturedAt }) => (capturedAt ?? NaN) - (before.get(id)?.captured_at ?? NaN),
  )
  corrections.delete(NaN)
  const alike = Math.max(0, ...[...corrections.values()].map(({ length }) => length))
  const own = Math.max(same, alike > 2 && 2 * alike > told.length ? alike : 0)
  return sample.length && (own / sample.length) * shots.length
}

/** Scans, and pictures from messengers, do not say when they were taken: only what they show tells them apart. */
async function looksLike(source: PictureSource, hash: string | null): Promise<boolean> {
  if (!hash) return true // nobody has looked at the former one
  const { decode, toGrey } = await import('../pictures/read/pixels.ts') // large, and seldom needed
  const small = ({ width, height }: { width: number; height: number }) => {
    const scale = LOOKED_AT / Math.max(width, height)
    return { width: Math.ceil(width * scale), height: Math.ceil(height * scale) }
  }
  const found = await decode(source, LOOKED_AT, small).catch(() => undefined)
  return !!found && differentBits(hashOf(toGrey(found.pixels), found.rotation), hash) <= MOST_BITS
}
/** Long edge of what is looked at, and by how many bits it may differ: another photograph does by 17 or more. */
const LOOKED_AT = 320
const MOST_BITS = 12

const filesOfShot = (folder: string, { path, types }: Shot) => filesOf(folder, { path, types: JSON.stringify(types) })
/** Of their photographs alone. */
export const stampsOf = ({ folder, shots }: { folder: string; shots: Shot[] }) =>
  Promise.all(shots.map(async shot => photographsOf(await stampOf(filesOfShot(folder, shot)))))

/** As many of them, from the first to the last. */
function evenly<Item>(items: Item[], count: number): Item[] {
  const step = Math.max(1, items.length / count)
  return Array.from({ length: Math.min(count, items.length) }, (_, at) => items[Math.floor(at * step)]!)
}
