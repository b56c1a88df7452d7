import { dirname, extname, join, relative } from 'node:path'
import { stat } from '../../../disk.ts'
import { areAlike, exists, flushFolder } from '../../../files.ts'
import { isSameFile } from '../../../stamp.ts'
import type { IngestProblem } from '../../contract.ts'
import { problemOf } from '../../files/problems.ts'
import { isPhotograph } from '../../folders/photographs.ts'
import { notedBelow } from '../../prints/folder.ts'
import { keyOf, type Note, noteAt } from '../../prints/notes.ts'
import type { PlannedFile, PlannedShot } from '../../records/plannedShots.ts'
import { type ArrivedFile, ArrivedPhotographs, checksumOfHead, hasArrived } from './duplicates.ts'
import { numberedPath, statOf } from './names.ts'
import { isInPlace, makeReady, removeLeftEmpty } from './places.ts'
import { AnotherCard, copyVerified, hashOnDisk, Unreadable } from './verified.ts'

interface PhotographToCopy extends Omit<PlannedShot, 'isThere'> {
  /** The card or folder. */
  source: string
  destination: string
  /** A folder whose photographs are not copied again, whatever their names are. `database` knows most of them. */
  unlessIn?: { folder: string; database: string }
}
type CopyOutcome =
  /** The copied files, in the order of `files`. A file without a hash is missing. */
  | { state: 'copied'; target: string; lying: CopiedFile[]; wasThere?: PlannedFile['wasThere'] }
  | { state: 'duplicate' }
  /** Only this photograph failed. Others may succeed. */
  | { state: 'unreadable'; detail: string }
  /** Other photographs would fail too. */
  | { state: 'stopped'; problem: IngestProblem; detail: string }

type CopiedFile = Pick<PlannedFile, 'hash' | 'print' | 'head'>

/**
 * Photographs being copied. A camera that writes on two cards puts the same photographs on both. A card that was
 * interrupted twice, in different readers, is also copied twice at once.
 */
const inHand = new Set<{ shot: PhotographToCopy; done: Promise<unknown> }>()

export async function copyShot(shot: PhotographToCopy): Promise<CopyOutcome> {
  const twins = Array.from(inHand).filter(other => mayBeOne(other.shot, shot))
  const work = Promise.allSettled(twins.map(({ done }) => done)).then(() => copy(shot))
  const own = { shot, done: work }
  inHand.add(own)
  return await work.finally(() => inHand.delete(own))
}

function mayBeOne(a: PhotographToCopy, b: PhotographToCopy): boolean {
  if (a.source === b.source) return a.path === b.path
  return !!b.unlessIn && a.files.some(({ size }) => b.files.some(file => file.size === size))
}

async function copy(shot: PhotographToCopy): Promise<CopyOutcome> {
  const { source, path, destination, unlessIn, files } = shot
  const from = join(source, path)
  try {
    if (!(await isInPlace(destination))) return { state: 'stopped', problem: 'folderAway', detail: destination }
    if (!files.length) throw new Unreadable(`${from} has gone since the card was listed`)
    const { target, missing } = await freeTarget(shot)
    const arrived = unlessIn ? await arrivedIn(unlessIn) : undefined
    const same = missing.length ? await arrived?.findAll(from, files) : undefined
    if (files.some(file => hasChanged(from, file))) throw new AnotherCard(from)
    if (same?.size) return await asDuplicate(same, shot)
    const to = join(destination, target)
    await makeReady(dirname(to), destination)
    const lying: CopiedFile[] = []
    let unreadable: Unreadable | undefined
    for (const file of files) {
      const own = `${to}.${file.type}`
      try {
        // An interrupted run may have copied it, and somebody may have edited a side file since.
        const isOurs = !missing.includes(file.type) && (await exists(own))
        const hash = isOurs ? await hashOnDisk(own) : await copyVerified(`${from}.${file.type}`, own, file)
        const note = await noteOf(own)
        lying.push({ hash, ...(await traitsOf(own, note)) })
        if (note) arrived?.add({ file: own, note, isNew: true })
      } catch (error) {
        if (!(error instanceof Unreadable)) throw error
        unreadable ??= error // its other files may be whole, like a JPEG beside a damaged RAW file
      }
    }
    await flushFolder(dirname(to))
    if (unreadable) throw unreadable
    return { state: 'copied', target, lying }
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') {
      // A photograph from another card has got the name meanwhile.
      const types = files.map(({ type }) => type)
      return await copy({ ...shot, target: numberedPath(shot.target, 1, types) })
    }
    const detail = String(error)
    const isUnreadable = error instanceof Unreadable
    if (isUnreadable && (await isInPlace(source))) return { state: 'unreadable', detail }
    if (isUnreadable || error instanceof AnotherCard) return { state: 'stopped', problem: 'cardAway', detail }
    return { state: 'stopped', problem: whyNotWritten(error), detail }
  }
}

/** Whether the card has another photograph of this name: it may have been swapped for one that has been copied before. */
function hasChanged(from: string, { type, size, written }: PlannedFile): boolean {
  const now = isPhotograph(type) && statOf(`${from}.${type}`)
  return !!now && !isSameFile(now, { size, mtimeMs: written })
}

/**
 * Returns the outcome for a photograph that is in the shoot already. If it was there before this ingest, the backups
 * need it too, even if its RAW file and its JPEG are in two folders by now.
 */
async function asDuplicate(
  same: Map<PlannedFile, ArrivedFile>,
  { destination, files }: PhotographToCopy,
): Promise<CopyOutcome> {
  const arrived = [...same.values()]
  if (arrived.some(({ isNew }) => isNew)) return { state: 'duplicate' }
  const stems = arrived.map(({ file }) => file.slice(0, -extname(file).length))
  const lying = await Promise.all(
    files.map(async (file): Promise<CopiedFile> => {
      const own = same.get(file)?.file
      const places = own ? [own] : stems.map(stem => `${stem}.${file.type}`) // a side file may be beside either
      const hash = await Promise.any(places.map(place => hashOnDisk(place))).catch(() => undefined)
      return { hash, ...(own && (await traitsOf(own, await noteAt(own)))) }
    }),
  )
  if (files.some((file, at) => same.has(file) && !lying[at]!.hash)) return { state: 'duplicate' }
  return { state: 'copied', target: relative(destination, stems[0]!), lying, wasThere: 'elsewhere' }
}
const noteOf = async (file: string) => (isPhotograph(extname(file).slice(1)) ? await noteAt(file) : undefined)
const traitsOf = async (file: string, note: Note | undefined) =>
  note && { print: keyOf(note), head: await checksumOfHead(file, note) }
export const whyNotWritten = (error: unknown) => (problemOf(error) === 'diskFull' ? 'diskFull' : 'folderAway')

/**
 * Returns the planned name, or another one if somebody else's file has taken it. `missing` holds the extensions of the
 * RAW file and the JPEG, as far as they are not there yet.
 */
async function freeTarget({ source, path, destination, target, files }: PhotographToCopy) {
  const types = files.map(({ type }) => type)
  for (let number = 0; ; number++) {
    const free = numberedPath(target, number, types)
    const compare = async ({ type, size }: PlannedFile) => {
      const to = join(destination, `${free}.${type}`)
      const there = await stat(to).catch(() => undefined)
      if (!there) return 'missing'
      if (size > 0 && (await removeLeftEmpty(to))) return 'missing'
      const isSame = isPhotograph(type) ? hasArrived : areAlike
      return (await isSame(join(source, `${path}.${type}`), to)) ? 'same' : 'other'
    }
    const [photographs, sideFiles] = await Promise.all(
      [true, false].map(wanted => Promise.all(files.filter(({ type }) => isPhotograph(type) === wanted).map(compare))),
    )
    if (photographs!.includes('other')) continue
    if (sideFiles!.includes('other') && !photographs!.includes('same')) continue
    return { target: free, missing: types.filter(isPhotograph).filter((_, at) => photographs![at] === 'missing') }
  }
}

const folders = new Map<string, Promise<ArrivedPhotographs>>()
function arrivedIn({ folder, database }: Required<PhotographToCopy>['unlessIn']): Promise<ArrivedPhotographs> {
  if (!folders.has(folder)) folders.set(folder, ArrivedPhotographs.in(folder, notedBelow(database, folder)))
  return folders.get(folder)!
}
/** Call this before each ingest: photographs may have come or gone since the last one. */
export function forgetArrived(folder: string): void {
  folders.delete(folder)
}
