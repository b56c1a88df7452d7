import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { markDamaged } from '../../damaged.ts'
import { Database, tidy } from './database.ts'

const pageWith = (text: string) => (bytes: Buffer) => bytes.indexOf(text) >> 12
const firstPageOf = (table: string) => (_: Buffer, pages: Map<unknown, unknown>) => Number(pages.get(table)) - 1

test.each<[string, (bytes: Buffer, pages: Map<unknown, unknown>) => number, boolean, number]>([
  ['a place among the images', pageWith('IMG_1500'), true, 1450],
  ['the place that leads to all images', firstPageOf('images'), true, 0],
  ['the list of projects', pageWith('Wedding of'), false, 1500],
  ['the place that leads to everything', () => 0, false, 1500],
])('what is decided outlasts damage to %s, and so does what lies elsewhere', (_, find, isFoundLater, others) => {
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
