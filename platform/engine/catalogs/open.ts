import { DatabaseSync } from 'node:sqlite'
import { setTimeout as sleep } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { isDamaged } from '../../damaged.ts'

/**
 * Opens a Lightroom catalog for reading. With `immutable`, no files are left beside it, and Lightroom may have it open.
 * What Lightroom is writing at this moment may look damaged, so a failure is worth another try.
 */
export function openCatalog(file: string): DatabaseSync {
  const address = pathToFileURL(file)
  address.search = '?mode=ro&immutable=1'
  const catalog = new DatabaseSync(address, { readOnly: true })
  try {
    catalog.exec('pragma trusted_schema = off; pragma cell_size_check = on')
    const foreign = catalog.prepare(
      `select name from pragma_table_list where type <> 'table' and lower(name) in (select lower(value) from json_each(?))`,
    )
    const { name } = foreign.get(JSON.stringify(TABLES)) ?? {}
    if (name) throw new Error(`${name} is no table, as it is in catalogs of the editing program`)
    return catalog
  } catch (error) {
    catalog.close()
    throw error
  }
}

/**
 * The tables that are read. Catalogs come from everywhere, and a view with one of these names could count without end.
 */
const TABLES = [
  'Adobe_images',
  'Adobe_imageDevelopSettings',
  'Adobe_libraryImageDevelopHistoryStep',
  'AgLibraryCollection',
  'AgLibraryCollectionImage',
  'AgLibraryFile',
  'AgLibraryFolder',
  'AgLibraryImport',
  'AgLibraryImportImage',
  'AgLibraryRootFolder',
]

/** Whether the error may only mean that Lightroom is writing at this moment. */
export const mayBeWritten = (error: unknown): boolean => /malformed/.test(String(error))

const TRIES = 4
const TRY_AGAIN_MS = 1500
export async function tryAgainWhileWritten<Answer>(read: () => Promise<Answer>): Promise<Answer> {
  for (let left = TRIES; ; left--)
    try {
      return await read()
    } catch (error) {
      if (left === 1 || !mayBeWritten(error)) throw error
      await sleep(TRY_AGAIN_MS)
    }
}

/**
 * Throws an error of a catalog, or of the notes about it, in other words. "Malformed" would be taken for damage to the
 * engine's own database, and the engine would end.
 */
export function failAsCatalog(error: unknown): never {
  throw isDamaged(error) ? new Error('The catalog is damaged or being written', { cause: error }) : error
}

/** Returns the columns of a table for a query. Missing ones read as null, because versions of Lightroom differ. */
export function columns(catalog: DatabaseSync, table: string, alias: string, names: readonly string[]): string {
  const there = new Set(
    catalog
      .prepare('select name from pragma_table_info(?)')
      .all(table)
      .map(({ name }) => name),
  )
  return names.map(name => (there.has(name) ? `${alias}.${name}` : `null as ${name}`)).join(', ')
}

/** Catalogs count seconds from 2001. */
const MILLENNIUM = Date.UTC(2001, 0, 1) / 1000
export const fromMillennium = (seconds: number): Date => new Date((seconds + MILLENNIUM) * 1000)
export const toMillennium = (time: number): number => time / 1000 - MILLENNIUM
