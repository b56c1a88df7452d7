import { mkdir, mkdtemp, rename, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { photograph } from '../../../test/engine.ts'
import { readCaptureTimes } from '../pictures/read/captureTimes.ts'
import { Database } from '../records/database.ts'
import { discoverMore } from './discover.ts'
import { readImages } from './readFiles.ts'
import { readShots } from './shots.ts'
import type { Scan } from './stage.ts'

test('a RAW file whose JPEG another program exchanges after the folder was listed does not become that of both', async () => {
  const home = await mkdtemp(join(tmpdir(), 'read-'))
  const path = join(home, 'shoot')
  await mkdir(path)
  for (const name of ['A.JPG', 'A.DNG', 'B.JPG', 'B.DNG'])
    await writeFile(join(path, name), await photograph({ width: 300, height: 200 }))
  const database = new Database(join(home, 'data.db'))
  database.run("insert into projects (id, attributes) values ('shoot', '{}')")
  const tasks = { readCaptureTimes, readShots }
  const scan = {
    engine: {
      database,
      workshop: { beside: (task: keyof typeof tasks, given: never) => tasks[task](given) },
      events: { send() {} },
      previews: { forget() {} },
    },
    project: { id: 'shoot', attributes: { path } },
    signal: new AbortController().signal,
  } as unknown as Scan
  const printsOfA = async () => {
    const ids = database.all<{ id: string }>('select id from images').map(({ id }) => id)
    await readImages(scan, ids)
    return database.all("select print from prints, images on images.id = image where path = 'A'")
  }
  await discoverMore(scan)
  const prints = await printsOfA()
  await rename(join(path, 'B.JPG'), join(path, 'A.JPG'))
  expect(await printsOfA()).toEqual(prints)
  database.close()
  await rm(home, { recursive: true })
})
