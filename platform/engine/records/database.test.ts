import { spawnSync } from 'node:child_process'
import { cpSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { markCleared, markDamaged } from '../../damaged.ts'
import { Database, tidy } from './database.ts'

const pageWith = (text: string) => (bytes: Buffer) => bytes.indexOf(text) >> 12
const firstPageOf = (table: string) => (_: Buffer, pages: Map<unknown, unknown>) => Number(pages.get(table)) - 1

test.each<[string, (bytes: Buffer, pages: Map<unknown, unknown>) => number, boolean, number]>([
  ['a page of images', pageWith('IMG_1500'), true, 1450],
  ['the page that leads to all images', firstPageOf('images'), true, 0],
  ['a page of projects', pageWith('Wedding of'), false, 1500],
  ['the page that leads to everything', () => 0, false, 1500],
])('decisions survive damage to %s, and so does everything outside it', (_, find, isFoundLater, others) => {
  for (const kind of ['error', 'warn'] as const) vi.spyOn(console, kind).mockReturnValue()
  const folder = mkdtempSync(join(tmpdir(), 'database-'))
  const file = join(folder, 'data.db')
  const database = new Database(file)
  database.run('alter table images add column name text as (path)') // computed, and of a later version
  database.change(() => {
    database.run('insert into projects (id, attributes) values (?, ?)', 'shoot', '{"name":"Wedding of A and B"}')
    for (let image = 0; image < 3000; image++)
      database.run(
        "insert into images (id, project, path, types, rating, topped) values (?, 'shoot', ?, '[]', ?, ?)",
        `${image}`.padStart(32, '0'),
        `IMG_${image}`,
        ...(image % 2 ? [null, null] : [5, 7]),
      )
  })
  const tables = database.all<{ name: string; rootpage: number }>('select name, rootpage from sqlite_schema')
  tidy(file)
  database.close()
  const bytes = readFileSync(file)
  const page = 4096 * find(bytes, new Map(tables.map(({ name, rootpage }) => [name, rootpage])))
  writeFileSync(file, bytes.fill(0xa5, page, page + 4096))
  if (isFoundLater) markDamaged(file)

  const rescued = new Database(file)
  const count = (which: string) =>
    rescued.get<{ count: number }>(`select count(*) as count from images where ${which}`)!.count
  expect(count('rating = 5 and topped = 7')).toBe(1500)
  expect(count('rating is null')).toBeGreaterThanOrEqual(others)
  expect(rescued.all("select id, attributes ->> '$.name' as name from projects")).toEqual([
    { id: 'shoot', name: 'Wedding of A and B' },
  ])
  rescued.close()
  rmSync(folder, { recursive: true })
})

test('no other program can lock the database, not even in the first session', () => {
  const folder = mkdtempSync(join(tmpdir(), 'database-'))
  const file = join(folder, 'data.db')
  const database = new Database(file)
  const program = `const { DatabaseSync } = require('node:sqlite')
    new DatabaseSync(process.argv[1]).exec('pragma locking_mode = exclusive; select * from projects')`
  const other = spawnSync(process.execPath, ['--eval', program, file], { encoding: 'utf8' })
  expect(other.stderr).toContain('database is locked')
  database.close()
  rmSync(folder, { recursive: true })
})

test('a backup that never deletes files has the latest decisions, even if it once ran beside the program', () => {
  const folder = mkdtempSync(join(tmpdir(), 'database-'))
  const [own, copy] = [join(folder, 'own'), join(folder, 'copy')]
  const backUp = () => cpSync(own, copy, { recursive: true })
  mkdirSync(own)
  const database = new Database(join(own, 'data.db'))
  const decide = (value: string) => database.run("insert or replace into settings values ('latest', ?)", value)
  decide('before')
  backUp()
  decide('after')
  database.close()
  backUp()
  const restored = new Database(join(copy, 'data.db'))
  expect(restored.get("select value from settings where name = 'latest'")).toEqual({ value: 'after' })
  restored.close()
  rmSync(folder, { recursive: true })
})

test('a preset with a profile in black and white, which former versions took for one in colour, learns from such edits', () => {
  const folder = mkdtempSync(join(tmpdir(), 'database-'))
  const file = join(folder, 'data.db')
  const before = new Database(file)
  const insert = "insert into styles values (?, json_object('preset_type', 'colour'), ?, '{}')"
  for (const ConvertToGrayscale of [true, false]) {
    const model = { settings: { further: { Look: { Parameters: { ConvertToGrayscale } } } } }
    before.run(insert, String(ConvertToGrayscale), JSON.stringify(model))
  }
  before.run('pragma user_version = 2')
  before.close()
  const { all, close } = bound(new Database(file))
  expect(
    all("select style ->> '$.preset_type' as type, training ->> '$.kind' as kind from styles order by id"),
  ).toEqual([
    { type: 'colour', kind: null },
    { type: 'bw', kind: 'bw' },
  ])
  close()
  rmSync(folder, { recursive: true })
})

test('of known photographs, only HEIC and DNG files without a picture are looked at again, and keep their stars', () => {
  const folder = mkdtempSync(join(tmpdir(), 'database-'))
  const file = join(folder, 'data.db')
  const before = new Database(file)
  before.run("insert into projects (id, attributes, grouped) values ('shoot', '{}', 1)")
  const images = { heic: 'damaged', DNG: 'no embedded picture', JPG: 'damaged', HIF: undefined, ARW: undefined }
  for (const [type, problem] of Object.entries(images))
    before.run(
      `insert into images (id, project, path, types, rating, told, status, findings)
        values (?1, 'shoot', ?1, json_array(?1), 4, '{}', 7, ?2)`,
      type,
      JSON.stringify({ problem }),
    )
  before.run('pragma user_version = 3')
  before.close()
  const { all, close } = bound(new Database(file))
  expect(all('select id from images where status = 1 and findings is null order by id')).toEqual([
    { id: 'DNG' },
    { id: 'heic' },
  ])
  expect(all("select id from images where rating = 4 and told = '{}'")).toHaveLength(5)
  expect(all('select grouped from projects')).toEqual([{ grouped: 1 }])
  close()
  rmSync(folder, { recursive: true })
})

test('clearing the database removes the shoots, but neither presets nor unfinished copies and renames', () => {
  const folder = mkdtempSync(join(tmpdir(), 'database-'))
  const file = join(folder, 'data.db')
  const database = new Database(file)
  const insert = (table: string, row: Record<string, string | number>) =>
    database.run(
      `insert into ${table} (${Object.keys(row)}) values (${Object.keys(row).map(() => '?')})`,
      ...Object.values(row),
    )
  for (const id of ['done', 'filling']) {
    insert('projects', { id, attributes: JSON.stringify({ path: `/${id}`, status: 499, asset_count: 1 }) })
    insert('images', { id: `of ${id}`, project: id, path: 'best/IMG_1', types: '[]', rating: 5 })
    const status = id === 'done' ? 'Complete' : 'Interrupted'
    const options = '{"backups":["/backup"]}'
    insert('ingests', { id, run: id, project: id, source: '/card', destination: `/${id}`, options, status })
    insert('prints', { image: `of ${id}`, print: id })
    const files = JSON.stringify([{ type: 'JPG', print: id }])
    insert('ingest_shots', { ingest: id, position: 0, path: 'A', target: 'IMG_1', files })
  }
  insert('styles', { id: 'warm', style: '{}', model: '{}' })
  insert('given', { file: '/a', style: 'warm', settings: '{}', given_at: 0 })
  insert('plans', { id: 'names', kind: 'rename', project: 'done', folder: '/done', step: 'place' })
  insert('plan_parts', { plan: 'names', part: 0, content: '{}' })
  database.close()

  for (const _ of ['once', 'and again']) {
    markCleared(file)
    const { all, close } = bound(new Database(file))
    expect(all('select id from images')).toEqual([])
    expect(all("select id, attributes ->> '$.status' as status from projects")).toEqual([{ id: 'filling', status: 0 }])
    expect(
      all("select status, options ->> '$.shoot' as shoot, lies from ingests join ingest_shots on ingest = id"),
    ).toEqual([
      { status: 'Forgotten', shoot: '/done', lies: 'best/IMG_1' },
      { status: 'Interrupted', shoot: '/filling', lies: 'best/IMG_1' },
    ])
    for (const table of ['styles', 'given', 'plans', 'plan_parts'])
      expect(all(`select 1 from ${table}`)).toHaveLength(1)
    close()
  }
  expect(readdirSync(folder).filter(name => name.includes('clear'))).toEqual([])
  rmSync(folder, { recursive: true })
})
const bound = (database: Database) => ({
  all: (sql: string) => database.all(sql),
  close: () => database.close(),
})

/**
 * Decides about photographs while another program takes every free byte, and again about those that had to wait when that
 * program has ended. Prints how many decisions were saved, and whether some had to wait.
 */
const onFullDisk = `
const { Database, tidy } = await import(process.argv[1])
const { ftruncateSync, openSync, writeSync } = await import('node:fs')
const file = '/mnt/data.db'
let database = new Database(file)
const insert = "insert into images (id, project, path, types, told) values (?, 'shoot', ?, '[]', ?)"
database.change(() => {
  database.run("insert into projects (id, attributes) values ('shoot', '{}')")
  for (let image = 0; image < 5000; image++) database.run(insert, String(image), 'IMG_' + image, 'x'.repeat(1200))
})
tidy(file)
database.close()
database = new Database(file)
tidy(file)
const other = openSync('/mnt/other', 'a')
const fill = () => {
  for (const size of [2 ** 20, 2 ** 12]) try { for (;;) writeSync(other, new Uint8Array(size)) } catch {}
}
const rate = id => database.change(() => database.run("update images set rating = 5, since = '{}' where id = ?", String(id)))
const waiting = []
for (let image = 0; image < Number(process.argv[2]); image++) {
  fill()
  try { rate(image) } catch {
    if (database.untidy === Infinity) tidy(file)
    fill()
    try { rate(image) } catch { waiting.push(image) }
  }
}
ftruncateSync(other)
waiting.forEach(rate)
const { saved } = new Database(file).get('select count(*) as saved from images where rating = 5')
console.log(saved, waiting.length ? 'in the end' : 'at once')`

const btrfs = `mount -t tmpfs tmpfs /mnt && truncate -s 200M /mnt/disk && mkfs.btrfs /mnt/disk >&2 &&
  mount -o loop /mnt/disk /mnt`

test.for([
  ['at once', 'tmpfs', ['--map-root-user'], 'mount -t tmpfs -o size=80m tmpfs /mnt', '1000'],
  ['in the end', 'Btrfs', [], btrfs, '30'], // only root itself may mount it
] as const)('decisions are saved %s although another program has filled the disk (%s)', (row, { skip }) => {
  const [when, , rights, mount, count] = row
  const run = (...command: string[]) =>
    spawnSync('unshare', [...rights, '--mount', 'sh', '-c', `${mount} && exec "$0" "$@"`, ...command], {
      encoding: 'utf8',
    })
  skip(run('true').status !== 0, 'such a disk cannot be made here')
  const engine = new URL('database.ts', import.meta.url).href
  const { stdout, stderr } = run(process.execPath, '--input-type=module', '--eval', onFullDisk, engine, count)
  expect(stdout.trim(), stderr).toBe(`${count} ${when}`)
})
