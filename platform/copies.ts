// Files that were copied before are not copied again, so that interrupted copying can continue.
import { hash } from 'node:crypto'
import path from 'node:path'
import { open, readFile, stat } from './disk.ts'
import { storesDecisionsInside } from './engine/contract.ts'
import { readPrint } from './engine/prints/print.ts'
import { areAlike, copyWhole, isOneName } from './files.ts'
import { isSameFile, maybeWrittenInto } from './stamp.ts'

export async function copy(origin: string, destination: string, disk?: number): Promise<void> {
  if (!(await isCopy(origin, destination))) await copyWhole(origin, destination, disk)
}

/** Enough bytes to tell photographs of the same size and time apart. The first ones identify the camera. */
const COMPARED = 256 * 1024

/** Whether an earlier run has already copied the file to this place. */
export async function isCopy(origin: string, place: string): Promise<boolean> {
  const there = await stat(place).catch(() => null)
  if (!there) return false
  const here = await stat(origin)
  // the file itself is not a copy
  if (there.dev === here.dev && there.ino === here.ino && (await isOneName(origin, place))) return false
  if (isSameFile(here, there) && (await areAlike(origin, place, COMPARED))) return true
  if (!storesDecisionsInside(path.extname(place).slice(1)) || !maybeWrittenInto(here, there)) return false
  const told = await statesBeside(place)
  const hasArrived = told
    ? told.includes(await stateOf(origin))
    : // its side file is missing or has no such entry
      here.size !== there.size && (await firstBytes(place)).includes(WRITER)
  if (!hasArrived) return false
  // Another photograph may have taken its name and its side file. Completely white photographs have no print.
  const [print, other] = await Promise.all([origin, place].map(async file => (await readPrint(file)).print))
  return print === other && (!!told || !!print)
}

/**
 * The side file's entry for the state of a copy's original. Programs write stars into copies and captions into
 * originals, often without changing their time. So the entry tells which state was copied: an original in another state
 * has not been copied yet.
 */
export const FORMERLY = 'tessary:formerly'
const WRITER = 'Image::ExifTool'

/** Returns the states of these files. Unreadable ones are left out. */
export async function statesOf(files: string[]): Promise<string[]> {
  return (await Promise.all(files.map(file => stateOf(file).catch(() => [])))).flat()
}
async function stateOf(file: string): Promise<string> {
  return `${(await stat(file)).size}-${hash('md5', await firstBytes(file))}`
}
async function statesBeside(place: string): Promise<string | undefined> {
  const stem = place.slice(0, -path.extname(place).length)
  const texts = await Promise.all(['xmp', 'XMP'].map(type => readFile(`${stem}.${type}`, 'utf8').catch(() => '')))
  return texts.find(text => text.includes(FORMERLY))
}
async function firstBytes(file: string): Promise<Buffer> {
  await using handle = await open(file)
  const { buffer, bytesRead } = await handle.read(Buffer.alloc(COMPARED), 0, COMPARED, 0)
  return buffer.subarray(0, bytesRead)
}
