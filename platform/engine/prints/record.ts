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

/** Lets the id of an image stand for another one, because the two have become one. Pages may still use the old id. */
export function redirectImage(database: Database, from: string, to: string): void {
  database.run('delete from prints where image = ?', from)
  database.run('insert or ignore into prints (image, print) values (?, ?)', to, from)
}
/** Returns the id of the image that an id stands for now. */
export const currentImageId = (database: Database, image: string): string =>
  database.get<{ id: string }>(
    'select id from prints cross join images on id = image where print = ? order by gone, images.rowid',
    image,
  )?.id ?? image
