import { copyFile, mkdir, mkdtemp, rename, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { photograph } from '../../../test/engine.ts'
import { readCaptureTimes } from '../pictures/read/captureTimes.ts'
import { findPhotographs } from '../prints/folder.ts'
import { Database } from '../records/database.ts'
import { discoverMore } from './discover.ts'
import { readImages } from './readFiles.ts'
import { readShots } from './shots.ts'
import type { Scan } from './stage.ts'

test.each<[string, (home: string) => Promise<void>]>([
  [
    'a photograph that another program moves stays',
    home => rename(join(home, 'shoot/A.JPG'), join(home, 'shoot/moved.JPG')),
  ],
  ['all photographs stay when their drive is removed', home => rename(join(home, 'shoot'), join(home, 'away'))],
  ['a photograph that another program is saving stays', home => writeFile(join(home, 'shoot/A.JPG'), '')],
])('during a scan, %s on the list', async (_, happens) => {
  const home = await mkdtemp(join(tmpdir(), 'discover-'))
  const path = join(home, 'shoot')
  await mkdir(path)
  const database = new Database(join(home, 'data.db'))
  database.run("insert into projects (id, attributes) values ('shoot', '{}')")
  for (const name of ['A', 'B']) {
    await writeFile(join(path, `${name}.JPG`), name)
    database.run(
      `insert into images (id, project, path, types, stamp, findings) values (?, 'shoot', ?, '["JPG"]', ?, ?)`,
      ...[name, name, JSON.stringify({ JPG: [9, 9, 9, name, 9] }), '{"hash":"0123456789abcdef"}'],
    )
  }
  const workshop = {
    async beside(_: string, where: Parameters<typeof findPhotographs>[0]) {
      await happens(home)
      return await findPhotographs(where)
    },
  }
  await discoverMore({
    engine: { database, workshop },
    project: { id: 'shoot', attributes: { path } },
    signal: new AbortController().signal,
  } as unknown as Scan)
  expect(database.all('select id from images where gone = 0')).toEqual([{ id: 'A' }, { id: 'B' }])
  database.close()
  await rm(home, { recursive: true })
})

test('a RAW file and its JPEG keep their stars when they are parted, and get the latest ones when they meet again', async () => {
  const home = await mkdtemp(join(tmpdir(), 'discover-'))
  const path = join(home, 'shoot')
  await mkdir(path)
  for (const type of ['JPG', 'DNG'])
    await writeFile(join(path, `A.${type}`), await photograph({ width: 300, height: 200 }))
  const database = new Database(join(home, 'data.db'))
  database.run("insert into projects (id, attributes) values ('shoot', '{}')")
  const tasks = { findPhotographs, readCaptureTimes, readShots }
  const scan = {
    engine: {
      database,
      workshop: { beside: (task: keyof typeof tasks, given: never) => tasks[task](given) },
      events: { send() {} },
    },
    project: { id: 'shoot', attributes: { path } },
    signal: new AbortController().signal,
  } as unknown as Scan
  const look = async () => {
    await discoverMore(scan)
    return database.all<{ id: string; rating: number; hide: 1 | null }>(
      'select id, rating, hide from images where gone = 0 order by path',
    )
  }
  const decide = (id: string, rating: number, at: number) =>
    database.run('update images set rating = ?, since = ? where id = ?', rating, JSON.stringify({ rating: at }), id)
  const [whole] = await look()
  await readImages(scan, [whole!.id])
  decide(whole!.id, 1, 1)
  database.run('update images set hide = 1')
  await rename(join(path, 'A.DNG'), join(path, '1.DNG'))
  const [half, other] = await look()
  expect([half, other]).toMatchObject([
    { rating: 1, hide: 1 },
    { id: whole!.id, rating: 1, hide: 1 },
  ])
  decide(half!.id, 2, 2)
  await rename(join(path, '1.DNG'), join(path, 'A.DNG'))
  expect(await look()).toEqual([{ id: whole!.id, rating: 2, hide: 1 }])
  database.close()
  await rm(home, { recursive: true })
})

test('a photograph does not get the stars of its copy while another program moves that one', async () => {
  const home = await mkdtemp(join(tmpdir(), 'discover-'))
  const path = join(home, 'shoot')
  await mkdir(path)
  await writeFile(join(path, 'A.JPG'), await photograph({ width: 300, height: 200 }))
  await copyFile(join(path, 'A.JPG'), join(path, 'copy.JPG'))
  const database = new Database(join(home, 'data.db'))
  database.run("insert into projects (id, attributes) values ('shoot', '{}')")
  const tasks = { findPhotographs, readCaptureTimes, readShots }
  let happens = async () => {}
  const workshop = {
    async beside(task: keyof typeof tasks, given: never) {
      await happens()
      return await tasks[task](given)
    },
  }
  const scan = {
    engine: { database, workshop, events: { send() {} } },
    project: { id: 'shoot', attributes: { path } },
    signal: new AbortController().signal,
  } as unknown as Scan
  const look = async () => {
    await discoverMore(scan)
    return database.all<{ id: string }>('select id, path, rating from images where gone = 0 order by path')
  }
  const [original, copy] = await look()
  await readImages(scan, [original!.id, copy!.id])
  database.run("update images set rating = 5 where path = 'copy'")
  happens = async () => {
    happens = async () => {}
    await rename(join(path, 'copy.JPG'), join(path, 'moved.JPG'))
  }
  expect(await look()).toEqual([original, { ...copy, rating: 5 }])
  expect(await look()).toEqual([original, { ...copy, rating: 5, path: 'moved' }])
  database.close()
  await rm(home, { recursive: true })
})
