import { execFileSync } from 'node:child_process'
import { readdir, readFile, rename, writeFile } from 'node:fs/promises'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type RunningEngine, startEngine } from '../../../test/engine.ts'
import { Database } from '../records/database.ts'

const COUNT = 200
const files = ['JPG', 'NEF', 'xmp', 'NEF.xmp']
const project = '0'.repeat(32)
const idOf = (image: number) => `${image}`.padStart(32, '0')

let engine: RunningEngine
beforeEach(async () => {
  engine = await startEngine()
  await engine.kill()
  await writeShoot()
  await engine.start()
})
afterEach(() => engine.end())

/** Creates a complete project, as if it had been scanned. */
async function writeShoot(): Promise<void> {
  const database = new Database(`${engine.home}/data.db`)
  const times = { created_at: '2025-05-03', last_accessed: '2025-05-03' }
  const attributes = { ...times, name: 'Wedding', path: engine.photographs, status: 499, available: true }
  database.run('insert into projects (id, attributes, grouped) values (?, ?, 1)', project, JSON.stringify(attributes))
  database.change(() => {
    for (let image = 0; image < COUNT; image++)
      database.run(
        'insert into images (id, project, path, types, status) values (?, ?, ?, ?, 7)',
        idOf(image),
        project,
        `IMG_${image}`,
        '["JPG","NEF","xmp"]',
      )
  })
  database.close()
  for (let image = 0; image < COUNT; image++)
    for (const type of files) await writeFile(`${engine.photographs}/IMG_${image}.${type}`, `${image} ${type}`)
}

const images = Array.from({ length: COUNT }, (_, image) => ({ type: 'asset' as const, id: idOf(image) }))
const names = () => readdir(engine.photographs)

/** Kills the engine as soon as the folder shows that the work has begun. */
async function killOnce(hasBegun: (names: string[]) => boolean, work: Promise<unknown>): Promise<void> {
  const ended = work.catch(() => {})
  while (!hasBegun(await names())) await new Promise(setImmediate)
  await engine.kill()
  await ended
  await engine.start()
}

/** Kills the file worker, but not the engine. */
function killFileWorker(): void {
  const fileWorker = execFileSync('pgrep', ['-P', `${engine.process.pid}`, '-f', 'files/fileWorker/fileWorker.ts'], {
    encoding: 'utf8',
  })
  process.kill(Number(fileWorker), 'SIGKILL')
}

test('an engine that is killed during a renaming leaves all files with new names, or all with old ones', async () => {
  const data = images.map((image, at) => ({ ...image, attributes: { path: `${engine.photographs}/Wedding-${at}` } }))
  const renaming = engine.ask('renameAssets', { body: { data } })
  await killOnce(names => names.some(name => name.startsWith('Wedding')), renaming)
  const now = await names()
  expect(now).toHaveLength(COUNT * files.length)
  expect(new Set(now.map(name => name.slice(0, 3))).size).toBe(1)
  const listed = (await engine.images(project)).map(({ attributes }) => `${attributes.path}.NEF.xmp`)
  expect(
    now
      .filter(name => name.endsWith('NEF.xmp'))
      .map(name => `${engine.photographs}/${name}`)
      .sort(),
  ).toEqual(listed.sort())
})

test('an engine that is killed during a deletion moves the rest to the trash after its next start', async () => {
  const deleting = engine.ask('deleteAssets', { query: { _trash: true }, body: { data: images.slice(1) } })
  await killOnce(names => names.length < COUNT * files.length, deleting)
  expect((await engine.images(project)).map(({ id }) => id)).toEqual([idOf(0)])
  await expect.poll(names).toHaveLength(files.length)
  expect(await engine.trash()).toHaveLength((COUNT - 1) * files.length)
})

test('an engine that is killed during a deletion keeps the rest if photographs were put back from the trash', async () => {
  const deleting = engine.ask('deleteAssets', { query: { _trash: true }, body: { data: images } }).catch(() => {})
  while ((await names()).length === COUNT * files.length) await new Promise(setImmediate)
  killFileWorker()
  await engine.kill()
  await deleting
  for (const name of await engine.trash()) {
    const told = await readFile(`${engine.home}/share/Trash/info/${name}.trashinfo`, 'utf8')
    await rename(`${engine.home}/share/Trash/files/${name}`, decodeURIComponent(/^Path=(.*)$/m.exec(told)![1]!))
  }
  await engine.start()
  await expect.poll(async () => (await engine.images(project)).length).toBe(COUNT)
  expect(await names()).toHaveLength(COUNT * files.length)
})

test('photographs that were to be deleted as the program quits are gone after its next start', async () => {
  const query = { _trash: true, _later: true }
  expect((await engine.ask('deleteAssets', { query, body: { data: images.slice(1) } })).status).toBe(200)
  await engine.kill()
  await engine.start()
  expect((await engine.images(project)).map(({ id }) => id)).toEqual([idOf(0)])
  await expect.poll(names).toHaveLength(files.length)
})

test('photographs that are left when the file worker is killed come back, and no later start deletes them', async () => {
  const deleting = engine.ask('deleteAssets', { query: { _trash: true }, body: { data: images.slice(1) } })
  while ((await names()).length === COUNT * files.length) await new Promise(setImmediate)
  killFileWorker()
  const { status, body } = await deleting
  const left = await names()
  expect([status, body.errors?.length]).toEqual([207, left.length - files.length])

  await engine.kill()
  await engine.start()
  expect(await names()).toEqual(left)
  const photographs = left.filter(name => /^[^.]+\.(JPG|NEF)$/.test(name)).map(name => name.slice(0, -4))
  expect(await engine.images(project)).toHaveLength(new Set(photographs).size)
})
