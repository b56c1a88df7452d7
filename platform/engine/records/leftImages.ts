import type { Database } from './database.ts'
import { findImages, type ImageRow } from './images.ts'

const KEPT_MS = 24 * 3600 * 1000

/**
 * Keeps what was found and decided about photographs that are moved out of their shoot. An editing program may still
 * need it, so it is kept for a day. Returns the images whose day is over.
 */
export function keepLeftImages(database: Database, ids: string[]): Pick<ImageRow, 'id' | 'project'>[] {
  const now = Date.now()
  const over = database.all<ImageRow>(
    "delete from left_images where left_at < ? returning id, image ->> '$.project' as project",
    now - KEPT_MS,
  )
  const sql = 'insert or replace into left_images (id, image, left_at) values (?, ?, ?)'
  for (const image of findImages(database, ids)) database.run(sql, image.id, JSON.stringify(image), now)
  return over
}

export function findLeftImages(database: Database, ids: string[]): ImageRow[] {
  return database
    .all<{ image: string }>(
      'select image from json_each(?) as wanted cross join left_images on left_images.id = wanted.value',
      JSON.stringify(ids),
    )
    .map(({ image }) => JSON.parse(image))
}
