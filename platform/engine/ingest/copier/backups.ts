import { basename, dirname, join } from 'node:path'
import { mkdir, rm } from '../../../disk.ts'
import { areAlike, flushFolder } from '../../../files.ts'
import { isSameFile } from '../../../stamp.ts'
import type { FileProblem } from '../../contract.ts'
import { driveOf, type ImageFiles, imageFilesIn, plain } from '../../files/fileWorker/imageFiles.ts'
import { problemOf } from '../../files/problems.ts'
import { isPhotograph, listShots } from '../../folders/photographs.ts'
import { kindOf } from '../../prints/known.ts'
import { keyOf, noteAt } from '../../prints/notes.ts'
import type { PlannedFile } from '../../records/plannedShots.ts'
import { checksumOfHead, hasArrived } from './duplicates.ts'
import { namesForDrive, numberedPath, statOf } from './names.ts'
import { forgetPlaces, makeReady, removeLeftEmpty } from './places.ts'
import { AnotherCard, copyVerified, hashOnDisk, type Original, Unreadable } from './verified.ts'

/** Where a photograph of a shoot may be now. */
export interface BackupSource {
  /** The path without extension. */
  from: string
  /** The prints of its image. Somebody may have edited the photograph. */
  prints: string[]
  /** The path of each file that still exists, keyed by its extension on the card. Missing if all files are together. */
  apart?: Record<string, string>
}
export interface BackupOrder extends BackupSource {
  /**
   * The backup folder. `path` is the photograph's path in it: the one on the card, as far as the drive can hold its
   * letters.
   */
  folder: string
  /** The drive on which the run began. Another drive may have taken its place. */
  drive: number
  path: string
  files: PlannedFile[]
  /** Where it was copied to. Until that has been scanned, `from` may be an older copy, without the camera's new stars. */
  place?: string
}
export type BackupOutcome =
  | { state: 'copied' }
  /** The photograph has gone, or another one has its name by now. Other photographs may succeed. */
  | { state: 'failed'; detail: string }
  /** Other photographs would fail too. */
  | { state: 'stopped'; problem: FileProblem; detail: string }

/**
 * Prepares a backup folder, whose drive may have come back with other photographs. Returns the drive's number, or
 * undefined while it is away.
 */
export async function beginBackup(folder: string): Promise<number | undefined> {
  forgetPlaces([folder])
  folders.clear()
  named.clear()
  held.delete(folder)
  // Never create the folder above it: the place of a missing drive must stay empty.
  await mkdir(folder).catch(() => {})
  return await driveOf(folder)
}

/**
 * Copies a photograph from the shoot, not from the card: its files are still in the system's cache, so the card is read
 * only once.
 */
export async function backUpShot(order: BackupOrder): Promise<BackupOutcome> {
  const { folder, drive, path, from, place = from } = order
  let to = ''
  try {
    if ((await driveOf(folder)) !== drive) return { state: 'stopped', problem: 'folderAway', detail: folder }
    const shot = place !== from && (await isAt(place, order.files)) ? { ...order, from: place } : order
    if (!held.has(folder)) held.set(folder, namesForDrive(folder))
    const wanted = join(folder, await held.get(folder)!(path))
    const refused = new Set<string>()
    for (;;) {
      const free = await freeStem(wanted, shot, refused)
      to = free.stem
      await makeReady(dirname(to), folder)
      if (await copyFiles(shot, to, free.there)) break
      refused.add(to)
      folders.delete(dirname(to)) // another program, or another computer, writes there too
      release(to)
      to = ''
    }
    await flushFolder(dirname(to))
    return { state: 'copied' }
  } catch (error) {
    const detail = String(error)
    if (error instanceof AnotherCard || error instanceof Unreadable) return { state: 'failed', detail }
    return { state: 'stopped', problem: problemOf(error), detail }
  } finally {
    release(to)
  }
}

/** Whether the photograph itself is there, and not another one that has its name by now. */
async function isAt(place: string, files: PlannedFile[]): Promise<boolean> {
  for (const { type, print } of files) {
    const now = print && (await noteAt(`${place}.${type}`))
    if (now && keyOf(now) === print) return true
  }
  return false
}

const pathOf = ({ from, apart }: BackupSource, { type }: Pick<PlannedFile, 'type'>) =>
  apart?.[type] ?? `${from}.${type}`

/** Copies the files that are not in `there` yet. Returns false if somebody else's file has taken the name. */
async function copyFiles(shot: BackupOrder, to: string, there: string[]): Promise<boolean> {
  const made: string[] = []
  let damaged: AnotherCard | undefined
  const isLeft = ({ type }: PlannedFile) => !there.includes(type) && (!shot.apart || type in shot.apart)
  for (const file of shot.files.filter(isLeft)) {
    const from = pathOf(shot, file)
    const copy = `${to}.${file.type}`
    const { mayDiffer, ...original } = await expectOwn(from, file, shot.prints)
    const hash = await copyVerified(from, copy, original).catch(error => {
      if (error.code !== 'EEXIST') throw error
    })
    if (!hash) {
      for (const file of made) await rm(file)
      return false
    }
    if (!mayDiffer && hash !== file.hash) {
      await rm(copy)
      damaged = new AnotherCard(`${from} is not as it came`)
      continue // its other files may be whole, like a JPEG beside a damaged RAW file
    }
    made.push(copy)
    // This copy stays, even if the next file cannot be copied. That one may follow later.
    const known = await folders.get(dirname(to))
    const { types = [], besides = [] } = known?.get(plain(to)) ?? {}
    known?.set(plain(to), { types: [...types, file.type], besides })
  }
  if (damaged) throw damaged
  return true
}

interface Expected extends Original {
  /** Whether somebody may have worked on it. Otherwise its bytes have to be those that came from the card. */
  mayDiffer: boolean
}

/** Returns what a copy of the file has to be. Throws if another photograph has its name by now. */
async function expectOwn(path: string, file: PlannedFile, prints: string[]): Promise<Expected> {
  const now = await noteAt(path)
  if (!now) throw new Unreadable(`${path} has gone`)
  const facts = { size: now.size, written: now.mtimeMs }
  if (!isPhotograph(file.type)) return { ...facts, mayDiffer: true }
  const isKnown = !!now.print || !isSameFile(now, { size: file.size, mtimeMs: file.written }) // or its bytes decide
  const own = file.print ? [file.print, ...prints] : prints
  if (isKnown && own.length && !own.includes(keyOf(now))) throw new AnotherCard(path)
  const isUnwritten =
    !!now.print &&
    now.print === file.print &&
    now.size <= file.size && // some programs write behind the picture
    (await checksumOfHead(path, now)) === file.head
  return { ...facts, mayDiffer: isKnown && !isUnwritten }
}

/** The files in each folder, keyed by full path in small letters. Each folder is listed once, then copies are added. */
const folders = new Map<string, Promise<Map<string, ImageFiles>>>()
/** Converts names to those that the drive of a backup folder can hold. */
const held = new Map<string, ReturnType<typeof namesForDrive>>()
/** The paths of photographs that are being copied. */
const inUse = new Map<string, PromiseWithResolvers<void>>()

async function listed(folder: string): Promise<Map<string, ImageFiles>> {
  return new Map(Array.from(await imageFilesIn(folder), ([name, lying]) => [plain(join(folder, name)), lying]))
}

/** The paths of all photographs in each backup folder, keyed by name in small letters. */
const named = new Map<string, Promise<Map<string, string[]>>>()

async function findNames(folder: string): Promise<Map<string, string[]>> {
  const paths = (await listShots(folder)).shots.map(({ path }) => join(folder, path))
  return Map.groupBy(paths, path => plain(basename(path)))
}

/**
 * Returns a path that is free, or whose files are copies of the same photograph. An earlier run may have made them, or
 * it came on two cards.
 */
async function freeStem(wanted: string, shot: BackupOrder, refused: Set<string>) {
  const { files, folder } = shot
  const types = files.map(({ type }) => type)
  const take = async (stem: string) => {
    const there = refused.has(stem) ? undefined : await claim(stem, shot)
    return there && { stem, there }
  }
  if (files.some(({ wasThere }) => wasThere)) {
    // If an earlier ingest has backed it up, somebody may have moved it to another folder of the shoot since. Most are
    // still in their place, so it comes first: other shoots may have the same names.
    if (!named.has(folder)) named.set(folder, findNames(folder))
    const names = await named.get(folder)!
    const stemsOf = (number: number) => names.get(plain(basename(numberedPath(wanted, number, types))))
    for (let number = 0; stemsOf(number); number++)
      for (const stem of new Set([numberedPath(wanted, number, types), ...stemsOf(number)!])) {
        const copy = await take(stem)
        if (copy?.there.length) return copy
        if (copy) release(stem)
      }
  }
  for (let number = 0; ; number++) {
    const free = await take(numberedPath(wanted, number, types))
    if (free) return free
  }
}

/** Keeps others from using the path, and returns the files there, unless these are of another photograph. */
async function claim(stem: string, shot: BackupOrder): Promise<string[] | undefined> {
  const { files } = shot
  while (inUse.has(plain(stem))) await inUse.get(plain(stem))!.promise
  inUse.set(plain(stem), Promise.withResolvers())
  const folder = dirname(stem)
  if (!folders.has(folder)) folders.set(folder, listed(folder))
  const { types, besides } = (await folders.get(folder)!).get(plain(stem)) ?? { types: [], besides: [] }
  const isLeft = async (type: string) =>
    files.some(file => file.type === type && file.size > 0) &&
    (await removeLeftEmpty(`${stem}.${type}`).catch(() => false))
  const names = [...types, ...besides]
  const left = await Promise.all(names.map(isLeft))
  const there = names.filter((_, at) => !left[at])
  const wasThere = files.some(({ wasThere }) => wasThere)
  const isOurs = async (type: string) => {
    const copy = `${stem}.${type}`
    const own = pathOf(shot, { type })
    const { hash, size } = files.find(file => file.type === type) ?? {}
    // Cameras give each name again after 10,000 photographs, and reading all of them takes hours.
    if (hash && statOf(copy)?.size === size && (await hashOnDisk(copy).catch(() => '')) === hash) return true
    return await (wasThere ? hasArrived(copy, own) : areAlike(own, copy)) // somebody may have edited the file
  }
  // After an earlier ingest has backed it up, somebody may have retouched or deleted its JPEG: its RAW file decides.
  const raw = there.find(type => kindOf(type) === 'RAW' && files.some(file => file.type === type))
  const telling = raw ? [raw] : there.filter(isPhotograph)
  const areOurs = await Promise.all((wasThere ? telling : there).map(isOurs))
  if (!there.length || (wasThere ? areOurs.includes(true) : !areOurs.includes(false))) return there
  release(stem)
  return undefined
}

function release(stem: string): void {
  inUse.get(plain(stem))?.resolve()
  inUse.delete(plain(stem))
}
