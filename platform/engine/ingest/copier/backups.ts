import { dirname, join } from 'node:path'
import { mkdir, rm, stat } from '../../../disk.ts'
import { areAlike, flushFolder } from '../../../files.ts'
import type { FileProblem } from '../../contract.ts'
import { driveOf, type Lying, lyingIn, plain } from '../../files/hand/onDisk.ts'
import { problemOf } from '../../files/problems.ts'
import type { PlannedFile } from '../../records/plannedShots.ts'
import { namesOn, numbered } from './names.ts'
import { forgetPlaces, makeReady, removeLeftEmpty } from './places.ts'
import { AnotherCard, copyVerified, hashOnDisk, type Original, Unreadable } from './verified.ts'

export interface BackingUp {
  /** Where the photograph lies in the shoot by now, without extension. */
  from: string
  /** The backup folder, and the place in it: names are those of the card, as far as the drive can hold them. */
  folder: string
  /** On which the run of copies has begun: another one can take its place. */
  drive: number
  path: string
  files: PlannedFile[]
  /** Though it is not what came from the card. */
  asItIs: boolean
}
export type BackedUp =
  | { state: 'copied' }
  /** Somebody has worked on it, or another photograph has its name by now. */
  | { state: 'changed'; detail: string }
  /** This one; others may do better. */
  | { state: 'failed'; detail: string }
  /** No other one will do better. */
  | { state: 'stopped'; problem: FileProblem; detail: string }

/** Its drive may have come back, with other photographs. Gives which one it is; nothing while it is away. */
export async function beginBackup(folder: string): Promise<number | undefined> {
  forgetPlaces([folder])
  folders.clear()
  held.delete(folder)
  await mkdir(folder).catch(() => {}) // not the one above: that of a drive that has gone must not be made anew
  return await driveOf(folder)
}

/** From the shoot, whose files lie in the machine's memory for a while: so the card is read only once. */
export async function backUpShot(shot: BackingUp): Promise<BackedUp> {
  const { from, folder, drive, path, files } = shot
  let to = ''
  try {
    if ((await driveOf(folder)) !== drive) return { state: 'stopped', problem: 'folderAway', detail: folder }
    if (!held.has(folder)) held.set(folder, namesOn(folder))
    const wanted = join(folder, await held.get(folder)!(path))
    const refused = new Set<string>()
    for (;;) {
      const free = await freeStem(wanted, files, from, refused)
      to = free.stem
      await makeReady(dirname(to), folder)
      if (await copyFiles(shot, to, free.there)) break
      refused.add(to)
      folders.delete(dirname(to)) // another program, or another computer, writes there too
      release(to)
      to = ''
    }
    await flushFolder(dirname(to))
    const known = await folders.get(dirname(to))
    const types = [...(known?.get(plain(to))?.types ?? []), ...files.map(({ type }) => type)]
    known?.set(plain(to), { types: [...new Set(types)], besides: [] })
    return { state: 'copied' }
  } catch (error) {
    const detail = String(error)
    if (error instanceof AnotherCard) return { state: 'changed', detail }
    if (error instanceof Unreadable) return { state: 'failed', detail }
    return { state: 'stopped', problem: problemOf(error), detail }
  } finally {
    release(to)
  }
}

/** Those that are not `there` yet. False: somebody else's file has the name by now. */
async function copyFiles({ from, files, asItIs }: BackingUp, to: string, there: string[]): Promise<boolean> {
  const made: string[] = []
  for (const { type, ...file } of files.filter(({ type }) => !there.includes(type))) {
    const original = asItIs ? await factsOf(`${from}.${type}`) : file
    const hash = await copyVerified(`${from}.${type}`, `${to}.${type}`, original).catch(error => {
      if (error.code !== 'EEXIST') throw error
    })
    if (hash) made.push(`${to}.${type}`)
    if (hash && (asItIs || hash === file.hash)) continue
    for (const file of made) await rm(file)
    if (hash) throw new AnotherCard(`${from}.${type}`)
    return false
  }
  return true
}

async function factsOf(file: string): Promise<Original> {
  try {
    const { size, mtimeMs } = await stat(file)
    return { size, written: mtimeMs }
  } catch (error) {
    throw new Unreadable(String(error))
  }
}

/** What lies there, by full paths in small letters. Each is listed once, and grows with what is copied. */
const folders = new Map<string, Promise<Map<string, Lying>>>()
/** Names as the drives of backup folders can hold them. */
const held = new Map<string, ReturnType<typeof namesOn>>()
/** Names of photographs that are on their way. */
const inUse = new Map<string, PromiseWithResolvers<void>>()

async function listed(folder: string): Promise<Map<string, Lying>> {
  return new Map(Array.from(await lyingIn(folder), ([name, lying]) => [plain(join(folder, name)), lying]))
}

/** Free, or taken by nothing but what has been copied of the same photograph: an earlier run did, or it came on two cards. */
async function freeStem(wanted: string, files: PlannedFile[], from: string, refused: Set<string>) {
  const folder = dirname(wanted)
  const own = files.map(({ type }) => type)
  for (let number = 0; ; number++) {
    const stem = numbered(wanted, number, own)
    if (refused.has(stem)) continue
    while (inUse.has(plain(stem))) await inUse.get(plain(stem))!.promise
    inUse.set(plain(stem), Promise.withResolvers())
    if (!folders.has(folder)) folders.set(folder, listed(folder))
    const { types, besides } = (await folders.get(folder)!).get(plain(stem)) ?? { types: [], besides: [] }
    const isOurs = async (type: string) => {
      const file = files.find(file => file.type === type)
      if (!file) return await areAlike(`${from}.${type}`, `${stem}.${type}`)
      return (await hashOnDisk(`${stem}.${type}`).catch(() => '')) === file.hash
    }
    const isLeft = async (type: string) =>
      files.some(file => file.type === type && file.size > 0) &&
      (await removeLeftEmpty(`${stem}.${type}`).catch(() => false))
    const names = [...types, ...besides]
    const left = await Promise.all(names.map(isLeft))
    const there = names.filter((_, at) => !left[at])
    if ((await Promise.all(there.map(isOurs))).every(Boolean)) return { stem, there }
    release(stem)
  }
}

function release(stem: string): void {
  inUse.get(plain(stem))?.resolve()
  inUse.delete(plain(stem))
}
