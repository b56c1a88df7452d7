import { mkdir, mkdtemp, rm, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { Database } from '../../records/database.ts'
import { findMoved } from './moved.ts'

test.each([
  ['under its new name', { 'X.JPG': 'retouched', 'X.NEF': 'RAW of A' }, ['X.JPG', 'X.NEF']],
  ['but not that of another photograph which has got the name', { 'A.JPG': 'retouched', 'A.NEF': 'of B' }, []],
])('the retouched JPEG beside a RAW file is found %s', async (_, lying, expected) => {
  const home = await mkdtemp(join(tmpdir(), 'moved-'))
  const folder = join(home, 'shoot')
  await mkdir(folder)
  for (const [name, content] of Object.entries(lying)) {
    await writeFile(join(folder, name), content)
    await utimes(join(folder, name), 1000, 1000)
  }
  // These files hold no pictures, so they are recognised by size and time.
  const fileOf = (type: string, { length: size }: string) => ({ type, size, written: 1e6, print: `${size}:${1e6}` })
  const database = new Database(join(home, 'data.db'))
  const ingest = ['ingest', 'run', 'shoot', '', folder, '{}', 'Complete']
  database.run('insert into ingests values (?, ?, ?, ?, ?, ?, ?, null)', ...ingest)
  for (const [at, [name, jpeg, raw]] of [
    ['A', 'JPEG A', 'RAW of A'],
    ['B', 'JPEG, B', 'of B'],
  ].entries()) {
    const files = JSON.stringify([fileOf('JPG', jpeg!), fileOf('NEF', raw!)])
    const sql = 'insert into ingest_shots (ingest, position, path, target, place, files) values (?, ?, ?, ?, ?, ?)'
    database.run(sql, 'ingest', at, name!, name!, name!, files)
  }
  const where = { database: database.file, project: 'shoot', folder }
  const [found] = await findMoved(where, ['ingest'], 'position = 0')
  expect(Object.values(found?.apart ?? {}).sort()).toEqual(expected.map(name => join(folder, name)))
  database.close()
  await rm(home, { recursive: true })
})
