import { statfs } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { readdir, stat, statSync } from '../../../disk.ts'
import { exists, isFolder } from '../../../files.ts'
import { clockShift } from '../../../stamp.ts'
import { groupImageFiles, type ImageFiles } from '../../files/fileWorker/imageFiles.ts'
import { asPhotographs } from '../../folders/photographs.ts'
import type { Noted } from '../../prints/folder.ts'
import type { PlannedFile, PlannedShot } from '../../records/plannedShots.ts'
import { Refusal } from '../../requests/refusal.ts'
import { type ArrivingPhotograph, Destination } from './destination.ts'
import { findHalves } from './halves.ts'
import { namesForDrive, statOf } from './names.ts'

/** The photographs of a card or folder, and where they should go. */
export interface CopyRequest {
  source: string
  destination: string
  /** Whether all files go directly into the destination, without subfolders. */
  flatten: boolean
  /** Relative to the source, without extension. */
  paths: string[]
}
/**
 * Plans the files and names of photographs from cards, side files included. Nothing is overwritten, and no two
 * photographs get the same name, whatever their extensions. A photograph whose copy is still there from an earlier
 * ingest keeps that name, even if it was renamed since.
 */
export async function planShots(requests: CopyRequest[], noted: Noted): Promise<PlannedShot[][]> {
  const cards = await findArriving(requests, noted)
  for (const card of cards) await findRenamed(card.filter(({ name }) => !name))
  const halves = await findHalves(cards.flat())
  for (const shot of cards.flat()) {
    const half = halves.get(shot)
    if (half) shot.name = shot.to.give(half.name!, shot.files)
    else shot.name ??= shot.to.freeName(basename(shot.wanted), shot.files)
  }
  const planned = (shot: ArrivingPhotograph): PlannedShot => {
    const { path, wanted, name } = shot
    const wasThere = shot.wasThere ?? halves.get(shot)?.wasThere
    const there = { wasThere, ...(!shot.wasThere && { isOtherHalf: true as const }) }
    const files = wasThere ? shot.files.map(file => ({ ...file, ...there })) : shot.files
    return { path, target: join(dirname(wanted), name!), files, isThere: !!shot.wasThere }
  }
  return cards.map(shots => shots.map(planned))
}

/** Reads the files of each photograph. Those whose copies are there under their own names already have a name. */
async function findArriving(requests: CopyRequest[], noted: Noted): Promise<ArrivingPhotograph[][]> {
  const folders = new Map<string, Map<string, ImageFiles>>()
  const lying = async (folder: string) =>
    folders.get(folder) ?? folders.set(folder, groupImageFiles(await namesOnCard(folder))).get(folder)!
  const destinations = new Map<string, Destination>()
  const destinationAt = async (folder: string) =>
    destinations.get(folder) ?? destinations.set(folder, await Destination.at(folder, noted)).get(folder)!
  const cards: ArrivingPhotograph[][] = []
  for (const { source, destination, flatten, paths } of requests) {
    const held = namesForDrive((await exists(destination)) ? destination : dirname(destination))
    const shots: ArrivingPhotograph[] = []
    for (const path of paths) {
      const from = join(source, path)
      const files = await findFiles(await lying(dirname(from)), from)
      const wanted = await held(flatten ? basename(path) : path)
      const to = await destinationAt(dirname(join(destination, wanted)))
      const name = to.findCopy(basename(wanted), files)
      shots.push({ path, from, files, wanted, to, name, wasThere: name ? true : undefined })
      if (shots.length % 100 === 0) await nextTurn()
    }
    const found = shots.filter(({ files }) => files.length).length
    if (found < shots.length && !(found && (await isFolder(source))))
      throw new Refusal(400, 'The card has gone', { detail: source })
    cards.push(shots)
  }
  return cards
}

async function findRenamed(shots: ArrivingPhotograph[]): Promise<void> {
  for (const [to, its] of Map.groupBy(shots, ({ to }) => to))
    for (const [at, name] of (await to.findRenamed(its)).entries())
      if (name) Object.assign(its[at]!, { name, wasThere: name === basename(its[at]!.wanted) || 'elsewhere' })
}

/**
 * Returns the names in a folder. If it cannot be read, this throws, because its photographs would otherwise be missing
 * without notice.
 */
async function namesOnCard(folder: string): Promise<string[]> {
  const names = await readdir(folder).catch(error => {
    if (error.code === 'ENOENT') return []
    throw error
  })
  return await asPhotographs(folder, names)
}

async function findFiles(folder: Map<string, ImageFiles>, stem: string): Promise<PlannedFile[]> {
  const { types, besides } = folder.get(basename(stem)) ?? { types: [], besides: [] }
  return [...types, ...besides].flatMap(type => {
    const facts = statSync(`${stem}.${type}`, { throwIfNoEntry: false })
    return facts ? { type, size: facts.size, written: facts.mtimeMs } : []
  })
}

/**
 * Returns the first of the places that holds the photographs. None of them has been read yet, so sizes and times
 * decide.
 */
export async function findCard(places: string[], shots: Pick<PlannedShot, 'path' | 'files'>[]): Promise<string | null> {
  const shiftOf = (place: string, { path, files }: (typeof shots)[number]) => {
    const [first = Number.NaN, ...others] = files.map(({ type, size, written }) => {
      const facts = statOf(join(place, `${path}.${type}`))
      return facts?.size === size ? clockShift(written, facts.mtimeMs) : Number.NaN
    })
    return others.every(shift => shift === first) ? first : Number.NaN
  }
  const found = places.map(place => ({ place, shifts: shots.map(shot => shiftOf(place, shot)) }))
  const same = found.find(({ shifts }) => shifts.includes(0))
  const shifted = found.find(({ shifts }) => shifts.length && shifts.every(shift => shift === shifts[0]))
  return (same ?? shifted)?.place ?? null
}

// ------------------------------------------------------------------------------------------ room

export interface Room {
  /** The number of the drive. Folders on one drive share its space. */
  drive: number
  free: number
}

/** Returns the free space for a folder, which may not exist yet. Returns null while its drive is away. */
export async function roomAt(folder: string): Promise<Room | null> {
  // The parent of a new folder exists, but that of a missing drive does not.
  for (const place of [folder, dirname(folder)]) {
    const there = await stat(place).catch(() => undefined)
    if (!there?.isDirectory()) continue
    const { bavail, bsize } = await statfs(place)
    return { drive: there.dev, free: bavail * bsize }
  }
  return null
}
