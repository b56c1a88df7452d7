/*
 * Damages one page of a database file on disk and checks that the ratings and the project survive
 * when the file is opened again. Each case fills a database, tidies and closes it, overwrites the
 * 4096 bytes around a known text and then reads from a new Database.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { markDamaged } from '../damaged.ts'
import { Database, tidy } from './database.ts'

test.each([
  ['a place among the images', 'IMG_1500', true],
  ['the list of projects', 'Wedding of', false],
])('what is decided outlasts damage to %s', (_, text, isFoundLater) => {
  for (const kind of ['error', 'warn'] as const) vi.spyOn(console, kind).mockReturnValue()
  const folder = mkdtempSync(join(tmpdir(), 'database-'))
  const file = join(folder, 'data.db')
  const database = new Database(file)
  database.change(() => {
    database.run('insert into projects (id, attributes) values (?, ?)', 'shoot', '{"name":"Wedding of A and B"}')
    for (let image = 0; image < 3000; image++)
      database.run(
        "insert into images (id, project, path, types, rating) values (?, 'shoot', ?, '[]', 5)",
        `${image}`.padStart(32, '0'),
        `IMG_${image}`,
      )
  })
  tidy(file)
  database.close()
  const bytes = readFileSync(file)
  // Clearing the lowest 12 bits rounds the offset down to a multiple of 4096: text at byte 10,000
  // gives 8192.
  const page = bytes.indexOf(text) & ~4095
  writeFileSync(file, bytes.fill(0xa5, page, page + 4096))
  // In the other case, the constructor gets no hint that the file is damaged.
  if (isFoundLater) markDamaged(file)

  const rescued = new Database(file)
  const rated = rescued.get<{ count: number }>('select count(*) as count from images where rating = 5')!
  // The overwritten page takes its rows with it, so up to 99 of the 3000 may be missing.
  expect(rated.count).toBeGreaterThan(2900)
  expect(rescued.all('select id from projects')).toEqual([{ id: 'shoot' }])
  rescued.close()
  rmSync(folder, { recursive: true })
})
