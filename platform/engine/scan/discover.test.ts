import { mkdir, mkdtemp, rename, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { photographsLyingIn } from '../prints/lying.ts'
import { Database } from '../records/database.ts'
import { discoverMore } from './discover.ts'
import type { Scan } from './stage.ts'

test.each([
  ['one that another program moves', 'shoot/A.JPG'],
  ['all whose drive goes', 'shoot'],
])('while a folder is looked at, %s stay on the list', async (_, leaving) => {
  const home = await mkdtemp(join(tmpdir(), 'discover-'))
  const path = join(home, 'shoot')
  await mkdir(path)
  const database = new Database(join(home, 'data.db'))
  database.run("insert into projects (id, attributes) values ('shoot', '{}')")
  for (const name of ['A', 'B']) {
    await writeFile(join(path, `${name}.JPG`), name)
    database.run(`insert into images (id, project, path, types) values (?, 'shoot', ?, '["JPG"]')`, name, name)
  }
  const workshop = {
    async beside(_: string, where: Parameters<typeof photographsLyingIn>[0]) {
      await rename(join(home, leaving), join(home, 'elsewhere'))
      return await photographsLyingIn(where)
    },
  }
  await discoverMore({
    engine: { database, workshop },
    project: { id: 'shoot', attributes: { path } },
    signal: new AbortController().signal,
  } as unknown as Scan)
  expect(database.all('select id from images where gone = 0')).toHaveLength(2)
  database.close()
  await rm(home, { recursive: true })
})
