import { DatabaseSync } from 'node:sqlite'
import { pathToFileURL } from 'node:url'

/**
 * A catalog of the editing program, to be read only. `immutable`: nothing is left beside it, and it does not matter whether
 * the program has it open. What that program writes at this very moment may read as damaged: worth another try.
 */
export function openCatalog(file: string): DatabaseSync {
  const address = pathToFileURL(file)
  address.search = '?mode=ro&immutable=1'
  return new DatabaseSync(address, { readOnly: true })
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
