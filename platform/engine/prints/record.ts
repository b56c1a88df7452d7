import type { Database } from '../records/database.ts'
import { keyOf, type Notes } from './notes.ts'

/** The photograph is found by these from now on, also by those that it had before. */
export function notePrints(database: Database, image: string, notes: Notes): void {
  for (const note of Object.values(notes))
    if (note.print !== undefined)
      database.run('insert or ignore into prints (image, print) values (?, ?)', image, keyOf(note))
}

/** A photograph that has all prints of another one: its copy, or its other half. */
export function sharePrints(database: Database, from: string, to: string): void {
  database.run('insert or ignore into prints (image, print) select ?, print from prints where image = ?', to, from)
}

/** Two halves came together: one of them is the photograph now, also for pages that have not heard of it yet. */
export function becomeOne(database: Database, from: string, to: string): void {
  database.run('delete from prints where image = ?', from)
  database.run('insert or ignore into prints (image, print) values (?, ?)', to, from)
}
export const asOne = (database: Database, image: string): string =>
  database.get<{ id: string }>(
    'select id from prints cross join images on id = image where print = ? order by gone, images.rowid',
    image,
  )?.id ?? image
