import { MOST_WRITTEN } from '../../stamp.ts'
import { JPEG_EXTENSIONS } from '../contract.ts'
import { isPhotograph } from '../folders/photographs.ts'
import { readable } from '../folders/readable.ts'
import { readMetadata } from '../pictures/metadata.ts'
import { readCaptureTimes } from '../pictures/read/captureTimes.ts'
import { filesAt, type ImageRow } from '../records/images.ts'
import { keyOf, type Note, sizeAndTime } from './notes.ts'
import type { Known, Shot } from './whoLies.ts'

type KnownBefore = Known & Pick<ImageRow, 'serial'>

/**
 * Frames of a burst can have one size and time, which is all that earlier versions noted. Where their names are others than
 * before, the moments in which they were taken tell which is which, to a hundredth of a second: these get their prints.
 */
export async function tellBurstsApart(folder: string, known: KnownBefore[], lying: Shot[]): Promise<void> {
  const noted = known.flatMap(image =>
    Object.entries(image.notes).flatMap(([type, note]) => (note.print === undefined ? { image, type, note } : [])),
  )
  if (!noted.length) return
  const files = lying.flatMap(({ path, types, notes }) =>
    filesAt(folder, path, types.filter(isPhotograph)).flatMap(({ type, path: file }) =>
      notes[type]?.print ? { path, type, file, note: notes[type] } : [],
    ),
  )
  const filesOf = Map.groupBy(files, ({ note }) => sizeAndTime(note))
  const unclear = [...Map.groupBy(noted, ({ note }) => sizeAndTime(note))].flatMap(([key, frames]) => {
    const its = filesOf.get(key) ?? []
    const present = new Set(frames.flatMap(({ image, type }) => (image.gone ? [] : `${image.path}.${type}`)))
    const areInPlace = its.length === present.size && its.every(({ path, type }) => present.has(`${path}.${type}`))
    return frames.length > 1 && its.length && !areInPlace ? { frames, its } : []
  })
  const moments = await readMoments(unclear.flatMap(({ its }) => its.map(({ file }) => file)))
  for (const { frames, its } of unclear)
    for (const { file, note } of its) {
      const [own, ...others] = frames.filter(({ image }) => image.captured_at === moments.get(file))
      if (own && !others.length) own.note.print = note.print
    }
  await findRenewed(known, noted, files)
}

interface Noted {
  image: KnownBefore
  type: string
  note: Note
}
interface File {
  path: string
  type: string
  file: string
  note: Note
}
/**
 * Other programs give new names and write keywords in one go: then neither name nor size is left. One camera takes one
 * photograph at a moment.
 */
async function findRenewed(known: KnownBefore[], noted: Noted[], files: File[]): Promise<void> {
  const lying = new Set(files.map(({ note }) => sizeAndTime(note)))
  const missing = noted.filter(({ image, note }) => !image.gone && !lying.has(sizeAndTime(note)))
  if (!missing.length) return
  const keys = new Set(known.flatMap(({ notes, prints }) => [...prints, ...Object.values(notes).map(keyOf)]))
  const strange = files.filter(({ note }) => !keys.has(note.print!) && !keys.has(sizeAndTime(note)))
  // Most were written into where they are: that takes a moment to see.
  const times = await readCaptureTimes(strange.map(({ file }) => file))
  const second = (time: number | null | undefined) => time && Math.floor(time / 1000)
  const before = new Map(missing.map(({ image, type }) => [`${image.path}.${type}`, second(image.captured_at)]))
  const moments = new Set([undefined, ...before.values()]) // those of a second card are others
  const moved = strange.filter(({ path, type, file }) => {
    const moment = second(times.get(file))
    return moments.has(moment) && moment !== before.get(`${path}.${type}`)
  })
  const found = await readMetadata(moved.map(({ file }) => readable(file)))
  const originOf = (type: string, moment?: number | null, serial?: string | null) =>
    moment ? `${type.toUpperCase()} ${moment} ${serial ?? ''}` : ''
  const images = Map.groupBy(missing, ({ image, type }) => originOf(type, image.captured_at, image.serial))
  const places = Map.groupBy(moved, ({ type, file }) => {
    const { capturedAt, shot } = found.get(readable(file)) ?? {}
    return originOf(type, capturedAt, shot?.serial)
  })
  for (const [origin, [file, ...others]] of places) {
    const [own, ...more] = (origin && images.get(origin)) || []
    if (!own || others.length || more.length) continue
    const { type, note } = file!
    // What was developed from it, or cropped, is a photograph of its own.
    const isWritten = Math.abs(note.size - own.note.size) < MOST_WRITTEN
    if (isWritten || !JPEG_EXTENSIONS.includes(type.toUpperCase())) own.note.print = note.print
  }
}

/** When photographs were taken, as exactly as their cameras tell. */
export async function readMoments(files: string[]): Promise<Map<string, number | undefined>> {
  const found = await readMetadata(files.map(readable))
  return new Map(files.map(file => [file, found.get(readable(file))?.capturedAt]))
}
