import { DatabaseSync } from 'node:sqlite'
import { setTimeout as sleep } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'

/**
 * A catalog of the editing program, to be read only. `immutable`: nothing is left beside it, and it does not matter whether
 * the program has it open. What that program writes at this very moment may read as damaged: worth another try.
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

/** What is read of a catalog. Catalogs come from everywhere, and a view of one of these names could count without end. */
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

/** What the editing program writes at this moment reads as damaged. */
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

/** What a table has of these columns; those that it lacks read as null. Versions of the program differ. */
export function columns(catalog: DatabaseSync, table: string, alias: string, names: readonly string[]): string {
  const there = new Set(
    catalog
      .prepare('select name from pragma_table_info(?)')
      .all(table)
      .map(({ name }) => name),
  )
  return names.map(name => (there.has(name) ? `${alias}.${name}` : `null as ${name}`)).join(', ')
}

/** The catalogs count their seconds from 2001. */
const MILLENNIUM = Date.UTC(2001, 0, 1) / 1000
export const fromMillennium = (seconds: number): Date => new Date((seconds + MILLENNIUM) * 1000)
export const toMillennium = (time: number): number => time / 1000 - MILLENNIUM
