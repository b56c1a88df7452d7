import { closeSync, existsSync, openSync, readFileSync, readSync, rmSync, writeFileSync, writeSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { DatabaseSync, type SQLInputValue } from 'node:sqlite'
import { type ProjectAttributes, ProjectStatus } from '../contract.ts'
import { imageOfArrived } from './arrivedImages.ts'

const DECISIONS = ['rating', 'color', 'tagged', 'hide', 'crop', 'turned', 'taken', 'style']
const isDecided = DECISIONS.map(column => `${column} is not null`).join(' or ')
const decided = ['project', 'path', 'id', ...DECISIONS].join(', ')

/**
 * What people decide, a second time in the same file: one damaged place takes no more than one of the two along. The
 * database itself keeps both alike. One of its steps, so never to be changed.
 */
export const SECOND_COPIES = `
create index images_again on images (${decided}) where ${isDecided};
create index projects_again on projects (id, attributes)`
/** The same for stacks. */
export const STACKS_AGAIN = `
drop index images_topped;
create index stacks_again on images (project, topped, id, path) where topped is not null`

const TABLES = [
  ...['images', 'faces', 'people', 'duplicate_groups', 'plans', 'plan_parts', 'settings', 'styles'],
  ...['ingests', 'ingest_shots'],
]

/** Takes over all rows but those that lie on damaged places. */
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
  // Photographs that are missing now are found in their folders again.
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
 * "Clear Database": the shoots go. Presets with what they learn from stay, and files that are on their way: to new names, or
 * from a card. Shoots that a card is still being copied into begin anew with it; of others the backups go on.
 */
export function clear(former: string, connection: DatabaseSync): void {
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

/** Row by row: one that cannot be read or taken costs no other. */
function takeOver(source: DatabaseSync, connection: DatabaseSync) {
  const refused = new Map<string, number>()
  const inserts = new Map<string, (row: Record<string, SQLInputValue>) => void>()
  const tellRefused = () => {
    for (const [problem, count] of refused) console.error(`${count} rows cannot be taken over: ${problem}`)
  }
  return { copyTable, copyRows, copyRow, tellRefused }

  /** From the first one on, then from the last one back. */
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
      if ((error as { errcode?: number }).errcode === LOST_REFERENCE) return // what it belongs to is lost
      const problem = `${table}: ${error}`
      refused.set(problem, (refused.get(problem) ?? 0) + 1)
    }
  }
  /** What SQLite computes by itself is not written. */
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

/** Its images are there, but not its name and folder: the photographer chooses the folder again. */
function unknownProject(damaged: string, asset_count: number): ProjectAttributes {
  const now = new Date().toISOString()
  return {
    name: 'Recovered',
    path: join(dirname(damaged), 'recovered'),
    status: ProjectStatus.Discovered,
    created_at: now,
    last_accessed: now,
    available: false,
    read_only: false,
    generate_previews: true,
    asset_count,
  }
}

// ---------------------------------------------------------------------------------------------- where all tables lie

const PAGE = 4096

/** Beside the database: the few pages without which nothing in it is found. They change with its tables only. */
export const contentsOf = (file: string) => `${file}-contents`

export function keepContents(file: string, connection: DatabaseSync): void {
  connection.exec('pragma wal_checkpoint(truncate)')
  const numbers = connection.prepare("select pageno from dbstat where name = 'sqlite_schema'").all()
  // This handle stays open: closing it would drop all the locks that SQLite holds on the file in this process.
  const handle = openSync(file, 'r')
  const pages = numbers.map(({ pageno }) => {
    const page = Buffer.alloc(4 + PAGE)
    page.writeUInt32BE(Number(pageno))
    readSync(handle, page, 4, PAGE, (Number(pageno) - 1) * PAGE)
    return page
  })
  writeFileSync(contentsOf(file), Buffer.concat(pages))
}

function openDamaged(file: string): DatabaseSync {
  const source = new DatabaseSync(file)
  try {
    source.prepare('select name from sqlite_schema').all()
    return source
  } catch {
    source.close()
  }
  if (existsSync(contentsOf(file))) putContentsBack(file)
  return new DatabaseSync(file)
}

/** What was written lately lies in a file of its own, which would bring the damage back if it is from there. */
function putContentsBack(file: string): void {
  const kept = readFileSync(contentsOf(file))
  const handle = openSync(file, 'r+')
  for (let at = 0; at < kept.length; at += 4 + PAGE) {
    const number = kept.readUInt32BE(at)
    const page = kept.subarray(at + 4, at + 4 + PAGE)
    if (number === 1) page.writeUInt32BE(0, 28) // the size that it tells may be an old one
    writeSync(handle, page, 0, PAGE, (number - 1) * PAGE)
  }
  closeSync(handle)
  rmSync(`${file}-shm`, { force: true })
}
