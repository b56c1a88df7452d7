import { exists } from '../../files.ts'
import { ImageStatus } from '../contract.ts'
import { atOnce, isAnyOf } from '../folders/atOnce.ts'
import { isPhotograph } from '../folders/photographs.ts'
import type { Database } from './database.ts'
import { latestDecisions } from './decisionsInFiles.ts'
import { DELETED, filesOf, findImages, type ImageRow } from './images.ts'

const KEPT_MS = 24 * 3600 * 1000

/**
 * Keeps what was found and decided about photographs that are moved out of their shoot. An editing program may still
 * need it, and they may have been moved into a subfolder, so it is kept for a day. Returns the images whose day is over.
 */
export function keepLeftImages(database: Database, ids: string[]): Pick<ImageRow, 'id' | 'project'>[] {
  const now = Date.now()
  const over = database.all<ImageRow>(
    "delete from left_images where left_at < ? returning id, image ->> '$.project' as project",
    now - KEPT_MS,
  )
  const sql = `insert or replace into left_images (id, image, left_at)
    values (?1, json_set(?2, '$.copies', json((${COPIES}))), ?3)`
  for (const image of findImages(database, ids)) database.run(sql, image.id, JSON.stringify(image), now)
  return over
}

export function findLeftImages(database: Database, ids: string[]): ImageRow[] {
  return database
    .all<{ image: string }>(
      `select json_remove(image, '$.copies') as image
        from json_each(?) as wanted cross join left_images on left_images.id = wanted.value`,
      JSON.stringify(ids),
    )
    .map(({ image }) => JSON.parse(image))
}

export const hasLeftImages = (database: Database, project: string): boolean =>
  !!database.get("select 1 from left_images where image ->> '$.project' = ? limit 1", project)

/**
 * Returns the copies that photographs had when they left, as far as somebody has decided about them since. Others are not
 * looked for, because their disk may be asleep. If the files of one have gone, it was none: its shoot had listed the
 * photograph itself as soon as that arrived. A reject may be a copy that was deleted.
 */
export async function findCopies(database: Database, ids: string[]): Promise<ReadonlySet<string>> {
  const listed = database.all<ImageRow & { folder: string }>(
    `select images.id, images.path, types, hide, attributes ->> '$.path' as folder
      from json_each(?) as wanted cross join left_images on left_images.id = wanted.value
        cross join json_each(image, '$.copies') as copy cross join images on images.id = copy.value
        cross join projects on projects.id = project
      where exists (select 1 from json_each(images.since) as since where since.value > left_at)`,
    JSON.stringify(ids),
  )
  const copies = new Set<string>()
  await atOnce(listed, async image => {
    const files = filesOf(image.folder, image).filter(({ type }) => isPhotograph(type))
    const isAway = !(await exists(image.folder)) // perhaps with its disk
    if (image.hide || isAway || (await isAnyOf(files, ({ path }) => exists(path)))) copies.add(image.id)
  })
  return copies
}

/**
 * Takes images back into their shoot, whose folder their photographs are still in. They will be analysed again. What was
 * decided in another shoot while they were there holds, but not what was decided about their copies.
 */
export function takeBackLeftImages(database: Database, ids: string[], copies: ReadonlySet<string>): void {
  for (const image of findLeftImages(database, ids)) {
    const found = database.all<{ id: string }>(DECIDED_ELSEWHERE, image.id, image.project)
    const elsewhere = found.flatMap(({ id }) => (copies.has(id) ? [] : id))
    const decided = elsewhere.length && latestDecisions([image, ...findImages(database, elsewhere)])
    const nothing = { findings: null, hot_point: null, scene: null, score: null }
    const status = image.status & ImageStatus.MetadataRead
    const row: ImageRow = { ...image, ...decided, ...nothing, status, gone: DELETED }
    const columns = Object.keys(row)
    const sql = `insert into images (${columns}) values (${columns.map(() => '?')})`
    database.run(sql, ...Object.values(row))
    database.run('delete from left_images where id = ?', image.id)
  }
}

/** The images with the same picture while a photograph leaves are its copies, or one of them is its own at its new place. */
const COPIES = `select json_group_array(images.id) from prints as own cross join prints on prints.print = own.print
    cross join images on images.id = prints.image
  where own.image = ?1 and images.gone = 0`

const DECIDED_ELSEWHERE = `select distinct images.id from left_images cross join prints as own on own.image = left_images.id
    cross join prints on prints.print = own.print cross join images on images.id = prints.image
    cross join json_each(images.since) as since
  where left_images.id = ? and images.project <> ? and images.gone <> ${DELETED} and since.value > left_at`
