import type { Database } from '../records/database.ts'
import { keyOf, type Notes } from './notes.ts'

/** Saves the prints of a photograph's files. It keeps its earlier prints, and is recognised by any of them. */
export function notePrints(database: Database, image: string, notes: Notes): void {
  for (const note of Object.values(notes))
    if (note.print !== undefined)
      database.run('insert or ignore into prints (image, print) values (?, ?)', image, keyOf(note))
}

/** Gives a photograph all prints of another one, because it is its copy or the other file of its pair. */
export function sharePrints(database: Database, from: string, to: string): void {
  database.run('insert or ignore into prints (image, print) select ?, print from prints where image = ?', to, from)
}

/**
 * Merges an image into another one, because their RAW file and JPEG are together again. Pages may use the old id for a
 * while.
 */
export function becomeOne(database: Database, from: string, to: string): void {
  database.run('delete from prints where image = ?', from)
  database.run('insert or ignore into prints (image, print) values (?, ?)', to, from)
}
export const asOne = (database: Database, image: string): string =>
  database.get<{ id: string }>(
    'select id from prints cross join images on id = image where print = ? order by gone, images.rowid',
    image,
  )?.id ?? image
