import type { Stats } from 'node:fs'
import { statfs } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { readdir, stat, statSync } from '../../../disk.ts'
import { exists, isFolder } from '../../../files.ts'
import { type Lying, lyingAmong, lyingIn, plain } from '../../files/hand/onDisk.ts'
import { isPhotograph } from '../../scan/folder.ts'
import { Refusal } from '../../server/refusal.ts'
import { namesOn, numbered } from './names.ts'

/** Photographs of one card or folder, and where they go. */
export interface Wish {
  source: string
  destination: string
  /** All files directly into the destination. */
  flatten: boolean
  /** Below the source, without extension. */
  paths: string[]
}
export interface PlannedShot {
  path: string
  /** Below the destination. */
  target: string
  /** None: it has gone since the card was listed. */
  files: PlannedFile[]
}
export interface PlannedFile {
  type: string
  size: number
  /** When it was written, in milliseconds. */
  written: number
  /** SHA-256 of its bytes, once it has been copied. */
  hash?: string
  /** Its photograph seems to have lain in its place before the ingest began. */
  wasThere?: boolean
}

/**
 * What lies on the cards under the names of the photographs, side files included, and names that are free: nothing is
 * written over, and no two photographs get one name, whatever their extensions. One whose copy lies there under its name,
 * from an ingest that was cancelled, keeps that place.
 */
export async function planShots(wishes: Wish[]): Promise<PlannedShot[][]> {
  const folders = new Map<string, Map<string, Lying>>()
  const lying = async (folder: string) =>
    folders.get(folder) ?? folders.set(folder, lyingAmong(await namesOnCard(folder))).get(folder)!
  const taken = new Map<string, Names>()
  const namesIn = async (folder: string) => {
    if (!taken.has(folder))
      taken.set(folder, { lying: new Set(Array.from((await lyingIn(folder)).keys(), plain)), given: new Set() })
    return taken.get(folder)!
  }
  const plans: PlannedShot[][] = []
  for (const { source, destination, flatten, paths } of wishes) {
    const held = namesOn((await exists(destination)) ? destination : dirname(destination))
    const shots: PlannedShot[] = []
    for (const path of paths) {
      const files = await findFiles(await lying(dirname(join(source, path))), join(source, path))
      const below = await held(flatten ? basename(path) : path)
      const folder = dirname(join(destination, below))
      const { name, isThere } = nameFor(basename(below), files, await namesIn(folder), name =>
        hasCopy(join(folder, name), files),
      )
      const known = isThere ? files.map(file => ({ ...file, wasThere: true })) : files
      shots.push({ path, target: join(dirname(below), name), files: known })
      if (shots.length % 100 === 0) await nextTurn()
    }
    const found = shots.filter(({ files }) => files.length).length
    if (found < shots.length && !(found && (await isFolder(source))))
      throw new Refusal(400, 'The card has gone', { detail: source })
    plans.push(shots)
  }
  return plans
}

interface Names {
  lying: ReadonlySet<string>
  /** To photographs of this plan. */
  given: Set<string>
}

function nameFor(
  wanted: string,
  files: PlannedFile[],
  { lying, given }: Names,
  hasCopy: (name: string) => boolean,
): { name: string; isThere: boolean } {
  const types = files.map(({ type }) => type)
  for (let number = 0; ; number++) {
    const name = numbered(wanted, number, types)
    const key = plain(name)
    if (given.has(key)) continue
    const isThere = lying.has(key) && hasCopy(name)
    if (lying.has(key) && !isThere) continue
    given.add(key)
    return { name, isThere }
  }
}

/** By sizes and times alone: the bytes are compared when it is copied. */
function hasCopy(stem: string, files: PlannedFile[]): boolean {
  const found = files.flatMap(file => {
    const facts = isPhotograph(file.type) && look(`${stem}.${file.type}`)
    return facts ? facts.size === file.size && !Number.isNaN(clockShift(file.written, facts.mtimeMs)) : []
  })
  return found.length > 0 && found.every(Boolean)
}

/** A folder that cannot be read is no empty one: its photographs would be missing, and nobody would know. */
async function namesOnCard(folder: string): Promise<string[]> {
  return await readdir(folder).catch(error => {
    if (error.code === 'ENOENT') return []
    throw error
  })
}

async function findFiles(folder: Map<string, Lying>, stem: string): Promise<PlannedFile[]> {
  const { types, besides } = folder.get(basename(stem)) ?? { types: [], besides: [] }
  return [...types, ...besides].flatMap(type => {
    const facts = statSync(`${stem}.${type}`, { throwIfNoEntry: false })
    return facts ? { type, size: facts.size, written: facts.mtimeMs } : []
  })
}

/** Without a pause: for the many files of a card that takes a tenth of the time. */
function look(file: string): Stats | undefined {
  try {
    return statSync(file)
  } catch {
    return undefined
  }
}

/** Some cards know the time only to two seconds. */
export const TIMES_DIFFER = 2000

const QUARTER = 15 * 60_000
const FARTHEST = 26 * 3600_000

/**
 * Cards keep the time of day, without a zone: in the night when the clocks change, or in another country, all their files
 * are some hours older or younger. By how much, or NaN where the times have nothing to do with each other.
 */
export function clockShift(before: number, now: number): number {
  const shift = Math.round((now - before) / QUARTER) * QUARTER
  return Math.abs(now - before - shift) <= TIMES_DIFFER && Math.abs(shift) <= FARTHEST ? shift : Number.NaN
}

/** The first of the places at which the photographs lie, and what the clocks have changed since. */
export async function findCard(
  places: string[],
  shots: Pick<PlannedShot, 'path' | 'files'>[],
): Promise<{ place: string; shift: number } | null> {
  const shiftOf = (place: string, { path, files }: (typeof shots)[number]) => {
    const [first = Number.NaN, ...others] = files.map(({ type, size, written }) => {
      const facts = look(join(place, `${path}.${type}`))
      return facts?.size === size ? clockShift(written, facts.mtimeMs) : Number.NaN
    })
    return others.every(shift => shift === first) ? first : Number.NaN
  }
  const found = places.map(place => ({ place, shifts: shots.map(shot => shiftOf(place, shot)) }))
  const same = found.find(({ shifts }) => shifts.includes(0))
  if (same) return { place: same.place, shift: 0 }
  const shifted = found.find(({ shifts }) => shifts.length && shifts.every(shift => shift === shifts[0]))
  return shifted ? { place: shifted.place, shift: shifted.shifts[0]! } : null
}

// ------------------------------------------------------------------------------------------ room

export interface Room {
  /** Of its drive; folders on one drive share its room. */
  drive: number
  free: number
}

/** What is free where a folder lies, or will lie. Nothing when its drive is away. */
export async function roomAt(folder: string): Promise<Room | null> {
  // The folder above one that is to be made is there; the place of a drive that has gone is not.
  for (const place of [folder, dirname(folder)]) {
    const there = await stat(place).catch(() => undefined)
    if (!there?.isDirectory()) continue
    const { bavail, bsize } = await statfs(place)
    return { drive: there.dev, free: bavail * bsize }
  }
  return null
}
