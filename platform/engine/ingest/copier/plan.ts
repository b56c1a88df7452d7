import type { Stats } from 'node:fs'
import { statfs } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { stat, statSync } from '../../../disk.ts'
import { type Lying, lyingIn, plain } from '../../files/hand/onDisk.ts'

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
  files: PlannedFile[]
}
export interface PlannedFile {
  type: string
  size: number
  /** When it was written, in milliseconds. */
  written: number
  /** SHA-256 of its bytes, once it has been copied. */
  hash?: string
}

/**
 * What lies on the cards under the names of the photographs, side files included, and names that are free: nothing is
 * written over, and no two photographs get one name, whatever their extensions.
 */
export async function planShots(wishes: Wish[]): Promise<PlannedShot[][]> {
  const folders = new Map<string, Map<string, Lying>>()
  const lying = async (folder: string) => folders.get(folder) ?? folders.set(folder, await lyingIn(folder)).get(folder)!
  const taken = new Map<string, Set<string>>()
  const namesIn = async (folder: string) => {
    if (!taken.has(folder)) taken.set(folder, new Set(Array.from((await lyingIn(folder)).keys(), plain)))
    return taken.get(folder)!
  }
  const plans: PlannedShot[][] = []
  for (const { source, destination, flatten, paths } of wishes) {
    const shots: PlannedShot[] = []
    for (const path of paths) {
      const files = await findFiles(await lying(dirname(join(source, path))), join(source, path))
      if (!files.length) continue // it has gone since the card was listed
      const below = flatten ? basename(path) : path
      const names = await namesIn(dirname(join(destination, below)))
      shots.push({ path, target: join(dirname(below), freeName(basename(below), names)), files })
      if (shots.length % 100 === 0) await nextTurn()
    }
    plans.push(shots)
  }
  return plans
}

function freeName(name: string, taken: Set<string>): string {
  for (let number = 0; ; number++) {
    const free = number ? `${name}_${number}` : name
    if (taken.size < taken.add(plain(free)).size) return free
  }
}

async function findFiles(folder: Map<string, Lying>, stem: string): Promise<PlannedFile[]> {
  const { types, besides } = folder.get(basename(stem)) ?? { types: [], besides: [] }
  return [...types, ...besides].flatMap(type => {
    const facts = look(`${stem}.${type}`)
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

/** The first of the places at which the photographs lie. */
export async function findCard(places: string[], shots: Pick<PlannedShot, 'path' | 'files'>[]): Promise<string | null> {
  const isThere = (place: string) =>
    shots.some(({ path, files }) =>
      files.every(({ type, size, written }) => {
        const facts = look(join(place, `${path}.${type}`))
        return facts?.size === size && Math.abs(facts.mtimeMs - written) <= TIMES_DIFFER
      }),
    )
  return places.find(isThere) ?? null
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
