import { dirname, join } from 'node:path'
import { mkdir, rm, stat } from '../../../disk.ts'
import { areAlike, exists, flushFolder } from '../../../files.ts'
import type { FileProblem } from '../../contract.ts'
import { type Lying, lyingIn, plain } from '../../files/hand/onDisk.ts'
import { problemOf } from '../../files/problems.ts'
import { namesOn, numbered } from './names.ts'
import { forgetPlaces, isInPlace, makeReady } from './places.ts'
import type { PlannedFile } from './planned.ts'
import { AnotherCard, copyVerified, hashOnDisk, type Original, Unreadable } from './verified.ts'

export interface BackingUp {
  /** Where the photograph lies in the shoot by now, without extension. */
  from: string
  /** The backup folder, and the place in it: names are those of the card, as far as the drive can hold them. */
  folder: string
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

/** Its drive may have come back, with other photographs. */
export async function beginBackup(folder: string): Promise<void> {
  forgetPlaces([folder])
  folders.clear()
  held.delete(folder)
  if (await isInPlace(dirname(folder))) await mkdir(folder).catch(() => {})
}

/** From the shoot, whose files lie in the machine's memory for a while: so the card is read only once. */
export async function backUpShot({ from, folder, path, files, asItIs }: BackingUp): Promise<BackedUp> {
  let to = ''
  try {
    if (!(await isInPlace(folder))) return { state: 'stopped', problem: 'folderAway', detail: folder }
    if (!held.has(folder)) held.set(folder, namesOn(folder))
    to = await freeStem(join(folder, await held.get(folder)!(path)), files, from)
    await makeReady(dirname(to), folder)
    for (const file of files) {
      const target = `${to}.${file.type}`
      if (await exists(target)) continue
      const original = asItIs ? await factsOf(`${from}.${file.type}`) : file
      const hash = await copyVerified(`${from}.${file.type}`, target, original)
      if (asItIs || hash === file.hash) continue
      await rm(target)
      throw new AnotherCard(target)
    }
    await flushFolder(dirname(to))
    const known = folders.get(dirname(to))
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

async function factsOf(file: string): Promise<Original> {
  try {
    const { size, mtimeMs } = await stat(file)
    return { size, written: mtimeMs }
  } catch (error) {
    throw new Unreadable(String(error))
  }
}

const folders = new Map<string, Map<string, Lying>>()
/** Names as the drives of backup folders can hold them. */
const held = new Map<string, ReturnType<typeof namesOn>>()
/** Names of photographs that are on their way. */
const inUse = new Map<string, PromiseWithResolvers<void>>()

/** Free, or taken by nothing but what has been copied of the same photograph: an earlier run did, or it came on two cards. */
async function freeStem(wanted: string, files: PlannedFile[], from: string): Promise<string> {
  const folder = dirname(wanted)
  if (!folders.has(folder))
    folders.set(
      folder,
      new Map(Array.from(await lyingIn(folder), ([name, lying]) => [plain(join(folder, name)), lying])),
    )
  const known = folders.get(folder)!
  const own = files.map(({ type }) => type)
  for (let number = 0; ; number++) {
    const stem = numbered(wanted, number, own)
    while (inUse.has(plain(stem))) await inUse.get(plain(stem))!.promise
    inUse.set(plain(stem), Promise.withResolvers())
    const { types, besides } = known.get(plain(stem)) ?? { types: [], besides: [] }
    const isOurs = async (type: string) => {
      const file = files.find(file => file.type === type)
      if (!file) return await areAlike(`${from}.${type}`, `${stem}.${type}`)
      return (await hashOnDisk(`${stem}.${type}`).catch(() => '')) === file.hash
    }
    if ((await Promise.all([...types, ...besides].map(isOurs))).every(Boolean)) return stem
    release(stem)
  }
}

function release(stem: string): void {
  inUse.get(plain(stem))?.resolve()
  inUse.delete(plain(stem))
}
