import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync, type SQLInputValue } from 'node:sqlite'
import type { CatalogCollection, CatalogFilters, CatalogFolder, TrainingCatalog } from '../contract.ts'
import { type Moved, nowAt } from '../drives/places.ts'
import { type OwnEdit, readDevelopText } from './developText.ts'
import { openCatalog } from './open.ts'
import { smartPreviewOf } from './readCatalog.ts'

const STARS = ['NoStar', 'OneStar', 'TwoStars', 'ThreeStars', 'FourStars', 'FiveStars']
const PICKS = { Unflagged: 0, Flagged: 1, Rejected: -1 }

interface Condition {
  sql: string
  values: SQLInputValue[]
}

/** Returns the condition for filters. An empty or missing list filters nothing. */
function filterCondition(filters: CatalogFilters): Condition {
  const parts: Condition[] = []
  const among = (column: string, values: readonly (string | number)[] | undefined) => {
    if (values?.length)
      parts.push({ sql: `${column} in (select value from json_each(?))`, values: [JSON.stringify(values)] })
  }
  among(
    'colour',
    filters.color_labels?.map(colour => (colour === 'NoColor' ? 'None' : colour)),
  )
  among(
    'rating',
    filters.star_ratings?.map(stars => STARS.indexOf(stars)),
  )
  among(
    'pick',
    filters.picked_status?.map(pick => PICKS[pick]),
  )
  if (filters.history_steps) parts.push({ sql: 'is_edited', values: [] })
  if (filters.history_steps === 'EditedAndExported') parts.push({ sql: 'is_exported', values: [] })
  if (filters.file_or_smart_preview_exists) parts.push({ sql: 'there', values: [] })
  if (filters.colour_type) parts.push({ sql: 'is_grey = ?', values: [Number(filters.colour_type === 'bw')] })
  return {
    sql: ['1', ...parts.map(({ sql }) => sql)].join(' and '),
    values: parts.flatMap(({ values }) => values),
  }
}

/**
 * Returns the condition for the images that a style learns from: those in any of the folders or collections, or without
 * both lists the whole catalog.
 */
function trainingCondition({ folder_ids, collection_ids, filters }: Omit<TrainingCatalog, 'lrcat_path'>): Condition {
  const { sql, values } = filterCondition(filters)
  if (!folder_ids && !collection_ids) return { sql, values }
  const lists = [folder_ids, collection_ids].map(ids => JSON.stringify((ids ?? []).map(Number)))
  return {
    sql: `${sql} and (folder in (select value from json_each(?)) or file in
      (select file from members where collection in (select value from json_each(?))))`,
    values: [...values, ...lists],
  }
}

type Asked = TrainingCatalog & { index: string }

/** Returns the number of images for each catalog. It is undefined if the catalog was never read. */
export const countImages = (catalogs: Asked[]): (number | undefined)[] =>
  catalogs.map(catalog =>
    ask(catalog.index, index => {
      const { sql, values } = trainingCondition(catalog)
      return index.prepare(`select count(*) as count from images where ${sql}`).get(...values)!.count as number
    }),
  )

/** An edited photograph that a style can learn from. */
export interface EditedImage {
  /** The id in the catalog. */
  image: number
  /** The path of the photograph in the catalog, or of the preview that replaces it. */
  file: string
  isPreview: boolean
  edit: OwnEdit
  /** The folder and day, which stand for a shoot. */
  shoot: string
  /** Seconds since 2001. */
  editedAt: number
}

interface AskedEdits extends Asked {
  most: number
  files?: readonly string[]
  /** Drives that came back under another letter or name since the catalog was read. */
  moved?: Moved
  /** Whether a file was edited late enough to count. */
  isWanted?: (file: string, editedAt: number) => boolean
}

/**
 * Returns edits from a catalog. If there are more than `most`, it takes them evenly from the whole catalog. `files`
 * limits the result to certain files.
 */
export function readEdits(asked: AskedEdits): EditedImage[] {
  const { lrcat_path, index, most, files, moved = [], isWanted = () => true, ...part } = asked
  const { sql, values } = trainingCondition(part)
  const named = files ? JSON.stringify(files.map(file => file.replaceAll('\\', '/'))) : null
  const found =
    ask(
      index,
      own =>
        own
          .prepare(
            `select image, images.name, uuid, path, substr(taken, 1, 10) as day, edited_at
              from images join folders on id = folder
              where is_edited and there and ${sql}
                and (? is null or path || images.name in (select value from json_each(?)))
              order by taken, image`,
          )
          .all(...values, named, named) as {
          image: number
          name: string
          uuid: string
          path: string
          day: string | null
          edited_at: number
        }[],
    ) ?? []
  const rows = found.filter(({ path, name, edited_at }) => isWanted(join(path, name), edited_at))
  const every = Math.max(1, rows.length / most)
  const wanted = Array.from({ length: Math.min(rows.length, most) }, (_, at) => rows[Math.floor(at * every)]!)
  if (!wanted.length) return []
  const catalog = openCatalog(lrcat_path)
  try {
    const edits = editsOf(catalog, wanted)
    const folders = new Map<string, boolean>()
    return wanted.flatMap(({ image, name, uuid, path, day, edited_at: editedAt }) => {
      const edit = edits.get(image)
      if (!edit) return []
      const preview = smartPreviewOf(lrcat_path, uuid)
      if (!folders.has(path)) folders.set(path, existsSync(nowAt(path, moved)))
      const isPreview = !folders.get(path) && existsSync(preview)
      const file = isPreview ? preview : join(path, name)
      return { image, file, isPreview, edit, shoot: `${path} ${day}`, editedAt }
    })
  } finally {
    catalog.close()
  }
}

/** Reads all settings in one query: some catalogs can find those of a single image only by searching them all. */
function editsOf(catalog: DatabaseSync, images: readonly { image: number }[]): Map<number, OwnEdit> {
  const rows = catalog
    .prepare('select image, text from Adobe_imageDevelopSettings where image in (select value from json_each(?))')
    .iterate(JSON.stringify(images.map(({ image }) => image))) as Iterable<{ image: number; text: unknown }>
  const edits = new Map<number, OwnEdit>()
  for (const { image, text } of rows) {
    const edit = readDevelopText(String(text ?? ''))
    if (edit) edits.set(image, edit)
  }
  return edits
}

interface AskedParts {
  index: string
  filters: CatalogFilters
}

export const listFolders = (catalogs: AskedParts[]): CatalogFolder[][] =>
  listParts(
    catalogs,
    counted => `select id, path as absolute_path, is_there as "exists", ${counted}
      from folders join images on folder = id group by id order by path`,
  )

export const listCollections = (catalogs: AskedParts[]): CatalogCollection[][] =>
  listParts(
    catalogs,
    counted => `select id, collections.name, max(there) as "exists", ${counted}
      from collections join members on collection = id join images using (file) group by id order by collections.name`,
  )

/** Runs a query for each catalog. `question` gets the SQL that counts the images in each part. */
const listParts = <Part>(catalogs: AskedParts[], question: (counted: string) => string): Part[][] =>
  catalogs.map(({ index, filters }) => {
    const { sql, values } = filterCondition(filters)
    const counted = `coalesce(sum(${sql}), 0) as number_of_filtered_images, max(edited_at) as last_edit_cf_absolute_time`
    const parts = ask(index, found => found.prepare(question(counted)).all(...values)) ?? []
    return parts.map(part => ({ ...part, exists: part.exists === 1 }) as Part)
  })

function ask<Answer>(index: string, question: (index: DatabaseSync) => Answer): Answer | undefined {
  let own: DatabaseSync
  try {
    own = new DatabaseSync(index, { readOnly: true })
  } catch {
    return undefined
  }
  try {
    return question(own)
  } finally {
    own.close()
  }
}
