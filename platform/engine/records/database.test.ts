import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { markDamaged } from '../../damaged.ts'
import { Database, tidy } from './database.ts'

const pageWith = (text: string) => (bytes: Buffer) => bytes.indexOf(text) >> 12
const firstPageOf = (table: string) => (_: Buffer, pages: Map<unknown, unknown>) => Number(pages.get(table)) - 1

test.each<[string, (bytes: Buffer, pages: Map<unknown, unknown>) => number, boolean]>([
  ['a place among the images', pageWith('IMG_1500'), true],
  ['the place that leads to all images', firstPageOf('images'), true],
  ['the list of projects', pageWith('Wedding of'), false],
  ['the place that leads to everything', () => 0, false],
])('what is decided outlasts damage to %s', (_, find, isFoundLater) => {
  for (const kind of ['error', 'warn'] as const) vi.spyOn(console, kind).mockReturnValue()
  const folder = mkdtempSync(join(tmpdir(), 'database-'))
  const file = join(folder, 'data.db')
  const database = new Database(file)
  database.change(() => {
    database.run('insert into projects (id, attributes) values (?, ?)', 'shoot', '{"name":"Wedding of A and B"}')
    for (let image = 0; image < 3000; image++)
      database.run(
        "insert into images (id, project, path, types, rating, topped) values (?, 'shoot', ?, '[]', 5, 7)",
        `${image}`.padStart(32, '0'),
        `IMG_${image}`,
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
  const rated = rescued.get<{ count: number }>('select count(*) as count from images where rating = 5 and topped = 7')!
  expect(rated.count).toBe(3000)
  expect(rescued.all("select id, attributes ->> '$.name' as name from projects")).toEqual([
    { id: 'shoot', name: 'Wedding of A and B' },
  ])
  rescued.close()
  rmSync(folder, { recursive: true })
})
