import { isPhotograph } from '../folders/photographs.ts'
import { readable } from '../folders/readable.ts'
import { readMetadata } from '../pictures/metadata.ts'
import { filesAt } from '../records/images.ts'
import { sizeAndTime } from './notes.ts'
import type { Known, Shot } from './whoLies.ts'

/**
 * Frames of a burst can have one size and time, which is all that earlier versions noted. Where their names are others than
 * before, the moments in which they were taken tell which is which, to a hundredth of a second: these get their prints.
 */
export async function tellBurstsApart(folder: string, known: Known[], lying: Shot[]): Promise<void> {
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
}

/** When photographs were taken, as exactly as their cameras tell. */
export async function readMoments(files: string[]): Promise<Map<string, number | undefined>> {
  const found = await readMetadata(files.map(readable))
  return new Map(files.map(file => [file, found.get(readable(file))?.capturedAt]))
}
