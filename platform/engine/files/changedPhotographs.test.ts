import { cp, mkdir, readdir, readFile, rename, utimes, writeFile } from 'node:fs/promises'
import { DatabaseSync } from 'node:sqlite'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { jpegFile, rawFile } from '../../../test/camera.ts'
import { photograph, type RunningEngine, startEngine } from '../../../test/engine.ts'

let engine: RunningEngine
beforeEach(async () => {
  engine = await startEngine()
})
afterEach(() => engine.end())

const COUNT = 12
const at = (number: number) => `IMG_${String(number).padStart(2, '0')}`
const file = (name: string) => `${engine.photographs}/${name}.JPG`
const nameOf = (path: string) => path.slice(engine.photographs.length + 1)

/** Opens a shoot. Its first photograph has no stars, the second has one, up to five, then again from the beginning. */
async function openShoot() {
  for (let number = 0; number < COUNT; number++) {
    await engine.write({ [`${at(number)}.JPG`]: { width: 80 + number } })
    const time = 1_750_000_000 + number * 7
    await utimes(file(at(number)), time, time)
  }
  const { id: project } = await engine.openProject()
  await engine.scanned(project)
  const images = await engine.images(project)
  const data = images.map(({ id }, number) => ({
    type: 'metadata' as const,
    id,
    attributes: { rating: `${number % 6}` },
  }))
  await engine.ask('bulkUpdateMetadata', { params: { project }, body: { data } })
  const marks = await Promise.all(images.map((_, number) => readFile(file(at(number)), 'base64')))
  const ids = images.map(({ id }) => id)
  const remove = (some: string[]) =>
    engine.ask('deleteAssets', {
      query: { _trash: true },
      body: { data: some.map(id => ({ type: 'asset' as const, id })) },
    })
  /** Returns the numbers of the photographs that are listed with their own stars, keyed by name. */
  const listed = async () => {
    const found: Record<string, number> = {}
    for (const { attributes } of await engine.images(project)) {
      const number = marks.indexOf(await readFile(`${attributes.path}.JPG`, 'base64').catch(() => ''))
      if (attributes.rating === number % 6) found[nameOf(attributes.path)] = number
    }
    return found
  }
  return { project, ids, remove, listed }
}

/** Renumbers the photographs after one was taken out, as other programs do. */
async function closeUp(from: number): Promise<void> {
  for (let number = from; number + 1 < COUNT; number++) await rename(file(at(number + 1)), file(at(number)))
}

test('after another program has renumbered the photographs, the right ones are deleted, and all keep their stars', async () => {
  const { ids, remove, listed } = await openShoot()
  await mkdir(`${engine.home}/elsewhere`)
  await rename(file(at(3)), `${engine.home}/elsewhere/3.JPG`)
  await closeUp(3)
  const { body } = await remove([ids[2]!, ids[5]!, ids[7]!])
  expect(body.errors?.map(({ id, meta }) => [id, meta?.problem])).toEqual([
    [ids[5], 'changed'],
    [ids[7], 'changed'],
  ])
  expect(engine.heard('project_files_changed')).toHaveLength(1)
  expect(await engine.trash()).toHaveLength(1)

  const expected = Object.fromEntries(
    [0, 1, 4, 5, 6, 7, 8, 9, 10, 11].map(number => [at(number < 3 ? number : number - 1), number]),
  )
  await expect.poll(listed, { timeout: 15_000 }).toEqual(expected)
  expect((await remove([ids[5]!])).body.errors).toBeUndefined()
  expect(await engine.trash()).toHaveLength(2)
})

test('photographs that are put back after they were deleted stay, and keep their stars', async () => {
  const { project, ids, remove, listed } = await openShoot()
  const backup = `${engine.home}/backup`
  await cp(engine.photographs, backup, { recursive: true, preserveTimestamps: true })
  const deleting = remove(ids).catch(() => {})
  while ((await readdir(engine.photographs)).length === COUNT) await new Promise(setImmediate)
  await engine.kill()
  await deleting
  const lock = new DatabaseSync(`${engine.home}/data.db-fileWorker`, { timeout: 30_000 })
  lock.exec('begin exclusive') // the file worker has ended, perhaps before it had deleted all of them
  lock.close()
  await cp(backup, engine.photographs, { recursive: true, preserveTimestamps: true })
  await engine.start()
  await engine.ask('rescanProject', { params: { project } })
  await engine.scanned(project)
  expect(Object.values(await listed())).toEqual(ids.map((_, number) => number))

  const before = await engine.trash()
  await remove([ids[4]!])
  const [deleted] = (await engine.trash()).filter(name => !before.includes(name))
  await rename(`${engine.home}/share/Trash/files/${deleted}`, file(at(4)))
  await engine.ask('rescanProject', { params: { project } })
  await engine.scanned(project)
  expect(Object.values(await listed())).toEqual(ids.map((_, number) => number))
})

test('while photographs are renamed, side files and lists use only their new names', async () => {
  const { ids, listed } = await openShoot()
  const asset = (id: string) => ({ type: 'asset' as const, id })
  const data = ids.map((id, number) => ({
    ...asset(id),
    attributes: { path: `${engine.photographs}/${at(COUNT - 1 - number)}` },
  }))
  let isOver = false
  const renaming = engine.ask('renameAssets', { body: { data } }).finally(() => {
    isOver = true
  })
  const hasBegun = async () => (await readdir(engine.photographs)).some(name => name.endsWith('.moving'))
  while (!isOver && !(await hasBegun())) await new Promise(setImmediate) // requests may overtake one another
  const old = ids.map((id, number) => ({ ...asset(id), attributes: { path: file(at(number)) } }))
  const writing = engine.ask('writeSideFiles', { body: { data: old } })
  const { body } = await engine.ask('listFiles', { query: { _check: true }, body: { data: ids.map(asset) } })
  expect((await renaming).status).toBe(200)
  expect(new Set((await writing).body.errors?.map(({ meta }) => meta?.problem))).toEqual(new Set(['changed']))
  expect(body.data.map(({ attributes }) => attributes.path)).toEqual(
    ids.map((_, number) => file(at(COUNT - 1 - number))),
  )
  expect(await readdir(engine.photographs)).toHaveLength(COUNT)
  expect(Object.keys(await listed())).toHaveLength(COUNT)
})

test('photographs that the photographer was told could not be deleted are not deleted later', async () => {
  const { ids, listed } = await openShoot()
  const asset = (id: string) => ({ type: 'asset' as const, id })
  const name = (id: string, path: string) =>
    engine.ask('renameAssets', {
      body: { data: [{ ...asset(id), attributes: { path: `${engine.photographs}/${path}` } }] },
    })
  const others = Array.from({ length: 20 }, (_, number) => name(ids[0]!, number % 2 ? at(0) : 'other'))
  const stop = new AbortController()
  const body = JSON.stringify({ data: ids.slice(1).map(asset) })
  const deleting = engine.fetch('/assets/delete?_trash=true', { method: 'POST', body, signal: stop.signal })
  await engine.ask('getProjects', {})
  stop.abort()
  await expect(deleting).rejects.toThrow()
  await Promise.all(others)
  await name(ids[0]!, at(0))
  expect(Object.keys(await listed())).toHaveLength(COUNT)
})

test('a shoot that is taken off the list and opened again during a renaming has all its photographs', async () => {
  const names = Array.from({ length: 300 }, (_, number) => `A${number}`)
  await engine.write(Object.fromEntries(names.map(name => [`${name}.JPG`, name])))
  const { id: project } = await engine.openProject()
  await engine.until(async () => (await engine.images(project)).length === names.length)
  const images = await engine.images(project)
  const paths = images.map(({ attributes }) => attributes.path)
  const data = images.map(({ id }, number) => ({
    type: 'asset' as const,
    id,
    attributes: { path: paths[(number + 1) % paths.length]! },
  }))
  const renaming = engine.ask('renameAssets', { body: { data } })
  while (!(await readdir(engine.photographs)).some(name => name.endsWith('.moving'))) await new Promise(setImmediate)
  await engine.ask('deleteProject', { params: { project } })
  const again = await engine.openProject()
  await renaming
  await engine.until(async () => (await engine.images(again.id)).length === names.length)
})

test('another photograph that has just taken the place of a JPEG is not deleted with the RAW file', async () => {
  const shot = { capturedAt: 1_750_000_000_000, orientation: 1, camera: 'Camera', serial: '1', lens: '35mm' }
  const path = `${engine.photographs}/A`
  await writeFile(`${path}.NEF`, rawFile(await photograph(), shot))
  await writeFile(`${path}.JPG`, jpegFile(await photograph(), shot))
  const { id: project } = await engine.openProject()
  await engine.scanned(project)
  const [image] = await engine.images(project)
  engine.process.kill('SIGSTOP') // it is not to look at the folder in between
  const other = jpegFile(await photograph(), { ...shot, capturedAt: shot.capturedAt + 60_000 })
  await writeFile(`${path}.JPG`, other)
  const deleting = engine.ask('deleteAssets', {
    query: { _trash: true },
    body: { data: [{ type: 'asset', id: image!.id }] },
  })
  engine.process.kill('SIGCONT')
  await deleting
  expect(await readFile(`${path}.JPG`)).toEqual(other)
})

test('a name is not free while one of two photographs keeps it that share it as RAW file and JPEG', async () => {
  const shot = { capturedAt: 1_750_000_000_000, orientation: 1, camera: 'Camera', serial: '1', lens: '35mm' }
  const path = (name: string) => `${engine.photographs}/${name}`
  await writeFile(path('A.NEF'), rawFile(await photograph(), shot))
  for (const [at, name] of ['B', 'C'].entries())
    await writeFile(
      file(name),
      jpegFile(await photograph(), { ...shot, capturedAt: shot.capturedAt + (at + 1) * 60_000 }),
    )
  const { id: project } = await engine.openProject()
  await engine.scanned(project)
  const [, jpeg, other] = await engine.images(project)
  await rename(file('B'), file('A'))
  await engine.ask('rescanProject', { params: { project } })
  await engine.until(async () =>
    (await engine.images(project)).some(({ id, attributes }) => id === jpeg!.id && attributes.path === path('A')),
  )
  const data = [
    { type: 'asset' as const, id: jpeg!.id, attributes: { path: path('X') } },
    { type: 'asset' as const, id: other!.id, attributes: { path: path('A') } },
  ]
  expect((await engine.ask('renameAssets', { body: { data } })).status).toBe(409)
  expect(await readdir(engine.photographs)).toEqual(['A.JPG', 'A.NEF', 'C.JPG'])
})
