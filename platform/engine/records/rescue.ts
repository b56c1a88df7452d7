// When a part of the database cannot be read, the engine starts with the rest. Shoots and decisions are stored twice,
// so a single damaged place costs none of them.
import { closeSync, existsSync, openSync, readFileSync, readSync, rmSync, writeFileSync, writeSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { DatabaseSync, type SQLInputValue } from 'node:sqlite'
import { type ProjectAttributes, ProjectStatus } from '../contract.ts'
import { imageOfArrived } from './arrivedImages.ts'
import { newAttributes } from './projects.ts'

const DECISIONS = ['rating', 'color', 'tagged', 'hide', 'crop', 'turned', 'taken', 'style']
const isDecided = DECISIONS.map(column => `${column} is not null`).join(' or ')
const decided = ['project', 'path', 'id', ...DECISIONS].join(', ')

/**
 * Second copies of what people decide, as indexes in the same file. SQLite keeps both copies alike, and one damaged
 * place destroys only one of them. They belong to the database's first step, so never change them.
 */
export const SECOND_COPIES = `
create index projects_again on projects (id, attributes);
create index images_again on images (${decided}) where ${isDecided};
create index stacks_again on images (project, topped, id, path) where topped is not null`

const TABLES = [
  ...['images', 'faces', 'people', 'duplicate_groups', 'plans', 'plan_parts', 'settings', 'styles'],
  ...['ingests', 'ingest_shots'],
]

/** Copies all rows except those on damaged places. */
export function rescue(damaged: string, connection: DatabaseSync): void {
  using source = openDamaged(damaged)
  const { copyTable, copyRows, copyRow, tellRefused } = takeOver(source, connection)
  connection.exec('begin')
  copyTable('projects')
  copyRows('projects', 'select id, attributes from projects indexed by projects_again')
  try {
    for (const { id, count } of source
      .prepare('select project as id, count(*) as count from images group by project')
      .iterate())
      copyRow('projects', { id: id!, attributes: JSON.stringify(unknownProject(damaged, Number(count))) })
  } catch {}
  for (const table of TABLES) copyTable(table)
  copyRows('images', `select ${decided}, '[]' as types from images indexed by images_again where ${isDecided}`)
  copyStacks()
  for (const table of ['given', 'prints']) copyRows(table, `select * from ${table}`)
  // The next scan finds photographs that are missing now in their folders again.
  connection.exec('update projects set growing = 1; commit')
  tellRefused()

  function copyStacks(): void {
    const stacks = 'select project, topped, id, path from images indexed by stacks_again where topped is not null'
    copyRows('images', stacks.replace(' from', ", '[]' as types from"))
    try {
      const top = connection.prepare('update images set topped = ? where id = ?')
      for (const { id, topped } of source.prepare(stacks).iterate()) top.run(topped!, id!)
    } catch {}
  }
}

/**
 * "Clear Database": removes the shoots. Presets stay with what they learn from, and so do files that are being renamed
 * or copied from a card. Shoots that a card is still being copied into start anew. For the others only the backups go
 * on.
 */
export function copyAfterClearing(former: string, connection: DatabaseSync): void {
  using source = openDamaged(former)
  const { copyTable, copyRows, tellRefused } = takeOver(source, connection)
  const isCopying = "status not in ('Complete', 'Forgotten')"
  connection.exec('begin')
  for (const table of ['settings', 'styles', 'plans', 'plan_parts']) copyTable(table)
  copyRows('given', 'select * from given')
  copyRows(
    'projects',
    `select id, json_set(attributes, '$.status', ${ProjectStatus.None}, '$.asset_count', 0) as attributes
      from projects where id in (select project from ingests where ${isCopying})`,
  )
  copyRows(
    'ingests',
    `select ingests.*, case when ${isCopying} then status else 'Forgotten' end as status,
        json_set(options, '$.shoot', coalesce(options ->> '$.shoot', attributes ->> '$.path')) as options
      from ingests left join projects on projects.id = project order by ingests.rowid`,
  )
  copyRows('ingest_shots', `select *, coalesce(${imageOfArrived('path')}, lies) as lies from ingest_shots`)
  connection.exec('commit')
  tellRefused()
}

/** Copies row by row, so that a row that cannot be read or written costs no other. */
function takeOver(source: DatabaseSync, connection: DatabaseSync) {
  const refused = new Map<string, number>()
  const inserts = new Map<string, (row: Record<string, SQLInputValue>) => void>()
  const tellRefused = () => {
    for (const [problem, count] of refused) console.error(`${count} rows cannot be taken over: ${problem}`)
  }
  return { copyTable, copyRows, copyRow, tellRefused }

  /** Copies from the first row on, and after a damaged place from the last row back. */
  function copyTable(table: string): void {
    const isWhole = ['rowid', 'rowid desc'].some(order => copyRows(table, `select * from ${table} order by ${order}`))
    if (!isWhole) console.warn(`Some ${table} cannot be read`)
  }
  function copyRows(table: string, query: string): boolean {
    try {
      for (const row of source.prepare(query).iterate()) copyRow(table, row)
      return true
    } catch {
      return false
    }
  }
  function copyRow(table: string, row: Record<string, SQLInputValue>): void {
    const key = `${table} ${Object.keys(row)}`
    if (!inserts.has(key)) inserts.set(key, insertInto(table, Object.keys(row)))
    try {
      inserts.get(key)!(row)
    } catch (error) {
      if ((error as { errcode?: number }).errcode === LOST_REFERENCE) return // the row that it belongs to is lost
      const problem = `${table}: ${error}`
      refused.set(problem, (refused.get(problem) ?? 0) + 1)
    }
  }
  /** Leaves out columns that SQLite computes by itself. */
  function insertInto(table: string, given: string[]) {
    const known = connection.prepare('select name from pragma_table_xinfo(?) where hidden = 0').all(table)
    const columns = given.filter(column => known.some(({ name }) => name === column))
    const statement = connection.prepare(
      `insert into ${table} (${columns.join(', ')}) values (${columns.map(() => '?').join(', ')}) on conflict do nothing`,
    )
    return (row: Record<string, SQLInputValue>) => void statement.run(...columns.map(column => row[column]!))
  }
}
const LOST_REFERENCE = 787

/** Returns a record for images whose project is lost. The photographer chooses its folder again. */
function unknownProject(damaged: string, asset_count: number): ProjectAttributes {
  const path = join(dirname(damaged), 'recovered')
  return newAttributes({ name: 'Recovered', path, status: ProjectStatus.Discovered, available: false, asset_count })
}

// ---------------------------------------------------------------------------------------------- the list of tables

const PAGE = 4096

/**
 * A file beside the database with the few pages that list its tables. Without them nothing is found. They change only
 * with the tables.
 */
export const tableListOf = (file: string) => `${file}-contents`

export function keepTableList(file: string, connection: DatabaseSync): void {
  connection.exec('pragma wal_checkpoint(truncate)')
  const numbers = connection.prepare("select pageno from dbstat where name = 'sqlite_schema'").all()
  // This handle stays open. Closing it would drop all locks that SQLite holds on the file in this process.
  const handle = openSync(file, 'r')
  const pages = numbers.map(({ pageno }) => {
    const page = Buffer.alloc(4 + PAGE)
    page.writeUInt32BE(Number(pageno))
    readSync(handle, page, 4, PAGE, (Number(pageno) - 1) * PAGE)
    return page
  })
  writeFileSync(tableListOf(file), Buffer.concat(pages))
}

function openDamaged(file: string): DatabaseSync {
  const source = new DatabaseSync(file)
  try {
    source.prepare('select name from sqlite_schema').all()
    return source
  } catch {
    source.close()
  }
  if (existsSync(tableListOf(file))) restoreTableList(file)
  return new DatabaseSync(file)
}

/** Writes the kept pages back. Recent changes lie in a file of their own: damage from there would come back. */
function restoreTableList(file: string): void {
  const kept = readFileSync(tableListOf(file))
  const handle = openSync(file, 'r+')
  for (let at = 0; at < kept.length; at += 4 + PAGE) {
    const number = kept.readUInt32BE(at)
    const page = kept.subarray(at + 4, at + 4 + PAGE)
    if (number === 1) page.writeUInt32BE(0, 28) // the size in this old page may be wrong
    writeSync(handle, page, 0, PAGE, (number - 1) * PAGE)
  }
  closeSync(handle)
  rmSync(`${file}-shm`, { force: true })
}
