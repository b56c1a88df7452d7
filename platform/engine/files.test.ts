import { mkdir, rename as moveFolder, readdir, readFile } from 'node:fs/promises'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type RunningEngine, startEngine } from '../../test/engine.ts'
import * as disk from '../disk.ts'
import type { AssetResource } from './contract.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

let folder: string
let project: string
let images: AssetResource[]
let shoot = 0
beforeEach(async () => {
  folder = `${engine.photographs}/${++shoot}`
  await write({
    'A.JPG': {},
    'A.xmp': 'edits of A',
    'B.JPG': { color: '#123456' },
    'B.JPG.xmp': 'whole name',
    'C.JPG': {},
  })
  project = (await engine.openProject(folder)).id
  await engine.scanned(project)
  images = await engine.images(project)
})

const write = (files: Parameters<RunningEngine['write']>[0]) =>
  engine.write(Object.fromEntries(Object.entries(files).map(([name, file]) => [`${shoot}/${name}`, file])))
const path = (name: string) => `${folder}/${name}`
const image = (name: string) => images.find(({ attributes }) => attributes.path === path(name))!.id
const rename = (names: Record<string, string>) =>
  engine.ask('renameAssets', {
    body: {
      data: Object.entries(names).map(([from, to]) => ({
        type: 'asset' as const,
        id: image(from),
        attributes: { path: path(to) },
      })),
    },
  })
const transfer = async (is_copy: boolean, destinations: Record<string, string>) => {
  const request_id = `move-${Object.values(destinations)}`
  const asset_ids_destinations = Object.fromEntries(
    Object.entries(destinations).map(([name, to]) => [image(name), path(to)]),
  )
  const attributes = { request_id, is_copy, asset_ids_destinations }
  await engine.ask('moveOrCopyAssets', {
    params: { project },
    body: { data: { type: 'movecopy', id: request_id, attributes } },
  })
  return await engine.until(() => engine.heard('movecopy_complete').find(({ data }) => data.id === request_id))
}

test('images can swap names with all their files, including side files that were added later', async () => {
  await write({ 'B.xmp': 'edits of B' })
  const before = await readFile(path('B.JPG'))
  expect((await rename({ A: 'B', B: 'A' })).status).toBe(200)
  expect(await readFile(path('A.JPG'))).toEqual(before)
  expect(await readFile(path('A.xmp'), 'utf8')).toBe('edits of B')
  expect(await readFile(path('B.xmp'), 'utf8')).toBe('edits of A')
  expect(await readFile(path('A.JPG.xmp'), 'utf8')).toBe('whole name')
  const { body } = await engine.ask('listFiles', {
    query: { _check: true },
    body: { data: [{ type: 'asset', id: image('B') }] },
  })
  expect(body.data.map(({ attributes }) => attributes)).toEqual([
    { path: path('A.JPG'), type: 'JPEG', stamp: expect.any(String) },
    { path: path('A.xmp'), type: 'XMP' },
    { path: path('A.JPG.xmp'), type: 'XMP' },
  ])
  expect((await engine.images(project)).map(({ id }) => id)).toEqual([image('B'), image('A'), image('C')])
})

test('renamings that are requested at the same time run one after another', async () => {
  const before = await readFile(path('A.JPG'))
  const swap = { A: 'B', B: 'A' }
  expect((await Promise.all([rename(swap), rename(swap)])).map(({ status }) => status)).toEqual([200, 200])
  expect(await readFile(path('B.JPG'))).toEqual(before)
  expect((await engine.images(project)).map(({ id }) => id)).toEqual([image('B'), image('A'), image('C')])
})

test('no file is renamed if one of the names is taken or empty', async () => {
  await write({ 'D.JPG': 'not in the project yet', 'E.xmp': 'edits of a photograph that has gone' })
  const before = (await readdir(folder)).sort()
  for (const names of [
    { A: 'X', B: 'C' },
    { A: 'X', B: 'X' },
    { A: 'X', B: 'D' },
    { A: 'X', B: 'E' },
    { A: 'X', B: '../B' },
    { A: 'X', B: '' },
    { A: 'X', B: '.B' },
  ] as Record<string, string>[])
    expect((await rename(names)).status).toBeGreaterThanOrEqual(400)
  expect((await readdir(folder)).sort()).toEqual(before)
  expect(await readFile(path('D.JPG'), 'utf8')).toBe('not in the project yet')
  expect((await engine.images(project)).slice(0, images.length)).toEqual(images) // D may have been found meanwhile
})

test('moved and copied images never replace others and keep what was decided', async () => {
  await write({ 'best/A.JPG': 'another one' })
  const decisions = [{ type: 'metadata' as const, id: image('A'), attributes: { rating: '5' } }]
  await engine.ask('bulkUpdateMetadata', { params: { project }, body: { data: decisions } })
  const copied = await transfer(true, { A: 'best/A' })
  const moved = await transfer(false, { B: 'best/B' })
  expect(moved.data.attributes).toMatchObject({ moved: [image('B')], failed: {} })
  expect((await readdir(path('best'))).sort()).toEqual(['A.JPG', 'A_1.JPG', 'A_1.xmp', 'B.JPG', 'B.JPG.xmp'])
  expect(await readFile(path('best/A.JPG'), 'utf8')).toBe('another one')
  const copy = copied.data.attributes.copied[image('A')]
  const again = await transfer(true, { A: 'best/A', C: 'best/C' })
  expect(again.data.attributes.copied[image('A')], 'copied before').toBe(copy)
  // while the folder is still being filled, a scan may find the other one too
  const now = (await engine.images(project)).filter(({ attributes }) => attributes.path !== path('best/A'))
  expect(now).toHaveLength(images.length + 2)
  expect(now.find(({ id }) => id === copy)?.attributes).toMatchObject({ path: path('best/A_1'), rating: 5, status: 7 })
  expect(now.find(({ id }) => id === image('B'))?.attributes.path).toBe(path('best/B'))
})

test('no image is copied to a name that hides it, or to none', async () => {
  for (const name of ['', '.A', 'best/']) {
    const attributes = { request_id: 'copy', is_copy: true, asset_ids_destinations: { [image('A')]: path(name) } }
    const body = { data: { type: 'movecopy' as const, id: 'copy', attributes } }
    expect((await engine.ask('moveOrCopyAssets', { params: { project }, body })).status).toBe(400)
  }
})

test('a deleted image goes to the trash, and one that is only removed from the list stays on the disk', async () => {
  const deleted = await engine.ask('deleteAsset', { params: { asset: image('A') }, query: { _trash: true } })
  expect(deleted.body.included?.map(({ attributes }) => attributes.type)).toEqual(['JPEG', 'XMP'])
  expect((await engine.ask('deleteAsset', { params: { asset: image('B') } })).status).toBe(204)
  expect((await readdir(folder)).sort()).toEqual(['B.JPG', 'B.JPG.xmp', 'C.JPG'])
  expect(await engine.trash()).toHaveLength(2)
  const left = new Set((await engine.images(project)).map(({ id }) => id))
  left.delete(image('B')) // while the folder is still being filled, its file may be found again
  expect([...left]).toEqual([image('C')])
  expect((await engine.ask('deleteAsset', { params: { asset: image('A') }, query: { _trash: true } })).status).toBe(404)
})

test('an image that comes back from the trash is in its scene at once', async () => {
  const content = await readFile(path('C.JPG'))
  await engine.ask('deleteAsset', { params: { asset: image('C') }, query: { _trash: true } })
  await write({ 'C.JPG': content })
  const added = await engine.until(() => engine.heard('project_asset_added').find(({ data }) => data.id === image('C')))
  expect(added.included).toMatchObject([{ type: 'scene', attributes: { scene_id: expect.any(String) } }])
})

test('an image returns with its remaining file if that could not be deleted', async () => {
  const drive = { type: 'drive', id: 'disk', attributes: { mount_point: folder, internal: false } }
  await engine.fetch('/_test', { method: 'POST', body: JSON.stringify({ drives: [drive] }) })
  await mkdir(path('B.NEF')) // it cannot be deleted like a file
  const data = ['A', 'B'].map(name => ({ type: 'asset' as const, id: image(name) }))
  const { status, body } = await engine.ask('deleteAssets', { query: { _trash: true }, body: { data } })
  expect([status, body.included?.length]).toEqual([207, 4])
  expect(body.errors).toMatchObject([{ id: image('B'), meta: { type: 'RAW' } }])
  expect(await readdir(folder)).toEqual(['B.NEF', 'C.JPG'])
  const left = (await engine.images(project)).map(({ attributes }) => [attributes.path, attributes.file_types])
  expect(left).toEqual([
    [path('B'), ['NEF']],
    [path('C'), ['JPG']],
  ])
})

test('an image keeps everything if its folder is away when it should be deleted', async () => {
  await moveFolder(folder, `${folder}-away`)
  const { status } = await engine.ask('deleteAsset', { params: { asset: image('A') }, query: { _trash: true } })
  expect(status).toBe(409)
  expect(await engine.images(project)).toEqual(images)
})

/** A name from an old archive on Linux: é, è and ê in Latin-1. */
test.runIf(process.platform === 'linux')('photographs whose names are no text are handled like others', async () => {
  const [one, other, fete] = ['\uFFFD\u{E0169}', '\uFFFD\u{E0168}', 'F\uFFFD\u{E016A}te']
  await write({ [`${fete}/${one}.JPG`]: {}, [`${fete}/${other}.JPG`]: { color: '#123456' } })
  const content = await disk.readFile(path(`${fete}/${other}.JPG`))
  await engine.ask('rescanProject', { params: { project } })
  images = await engine.until(async () => {
    const found = await engine.images(project)
    return found.length === 5 ? found : undefined
  })
  const [first, second] = [`${fete}/${one}`, `${fete}/${other}`]
  const decisions = [{ type: 'metadata' as const, id: image(second), attributes: { rating: '5' } }]
  await engine.ask('bulkUpdateMetadata', { params: { project }, body: { data: decisions } })
  const data = [{ type: 'asset' as const, id: image(second), attributes: { path: path(`${second}.JPG`) } }]
  expect((await engine.ask('writeSideFiles', { body: { data } })).status).toBe(200)
  expect((await rename({ [first]: second, [second]: first })).status).toBe(200)
  expect((await transfer(true, { [second]: `copies ${fete}/${one}` })).data.attributes.failed).toEqual({})
  expect((await transfer(false, { [second]: `${fete}/${one} moved` })).data.attributes.failed).toEqual({})
  expect((await disk.readdir(path(fete))).sort()).toEqual([`${other}.JPG`, `${one} moved.JPG`, `${one} moved.xmp`])
  for (const file of [`${fete}/${one} moved.JPG`, `copies ${fete}/${one}.JPG`])
    expect(await disk.readFile(path(file))).toEqual(content)

  const trash = await engine.trash()
  const both = [first, second].map(name => ({ type: 'asset' as const, id: image(name) }))
  expect((await engine.ask('deleteAssets', { query: { _trash: true }, body: { data: both } })).status).toBe(200)
  expect(await disk.readdir(path(fete))).toEqual([])
  expect(await engine.trash()).toHaveLength(trash.length + 3)
})
