// What has been copied before: it is not copied again, so that copying that was broken off can go on.
import { hash } from 'node:crypto'
import path from 'node:path'
import { open, readFile, stat } from './disk.ts'
import { isToldInside } from './engine/contract.ts'
import { lookInto } from './engine/prints/print.ts'
import { areAlike, copyWhole, isOneName } from './files.ts'
import { isSameFile, maybeWrittenInto } from './stamp.ts'

export async function copy(origin: string, destination: string, disk?: number): Promise<void> {
  if (!(await isCopy(origin, destination))) await copyWhole(origin, destination, disk)
}

/** Enough of a photograph to tell it from every other one of the same size and time: its first bytes name the camera. */
const COMPARED = 256 * 1024

/** Whether the file lies at the place already, copied there by an earlier run. */
export async function isCopy(origin: string, place: string): Promise<boolean> {
  const there = await stat(place).catch(() => null)
  if (!there) return false
  const here = await stat(origin)
  if (there.dev === here.dev && there.ino === here.ino && (await isOneName(origin, place))) return false // no copy of itself
  if (isSameFile(here, there) && (await areAlike(origin, place, COMPARED))) return true
  if (!isToldInside(path.extname(place).slice(1)) || !maybeWrittenInto(here, there)) return false
  const told = await statesBeside(place)
  const hasArrived = told
    ? told.includes(await stateOf(origin))
    : here.size !== there.size && (await firstBytes(place)).includes(WRITER) // its side file has gone, or is an old one
  if (!hasArrived) return false
  // Another photograph may have got its name, and its side file. Two white ones have no print.
  const [print, other] = await Promise.all([origin, place].map(async file => (await lookInto(file)).print))
  return print === other && (!!told || !!print)
}

/**
 * Stars are written into copies, and captions into their originals, often without a new time. So the side file of a copy tells
 * in which state the original was: another one has not arrived yet.
 */
export const FORMERLY = 'tessary:formerly'
const WRITER = 'Image::ExifTool'

/** Nothing where it cannot be read. */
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
