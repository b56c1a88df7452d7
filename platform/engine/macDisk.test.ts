import { readdir, symlink } from 'node:fs/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningEngine, startEngine } from '../../test/engine.ts'
import * as disk from '../disk.ts'
import { SCAN_PROBLEMS } from './contract.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine({ NODE_OPTIONS: `--import=${new URL('../../test/macDisk.ts', import.meta.url)}` })
})
afterAll(() => engine.end())

test('on a Mac, photographs with accents keep their edits, and can be renamed and deleted', async () => {
  await engine.write({ 'A.JPG': {}, 'A.xmp': edited })
  const { id: project } = await engine.openProject()
  await engine.scanned(project)
  const [{ id } = { id: '' }] = await engine.images(project)
  const pathOf = (name: string) => `${engine.photographs}/${name}`
  const rename = async (name: string) => {
    const data = [{ type: 'asset' as const, id, attributes: { path: pathOf(name) } }]
    expect((await engine.ask('renameAssets', { body: { data } })).status).toBe(200)
  }
  await rename('Brücke')
  const rating = [{ type: 'metadata' as const, id, attributes: { rating: '4' } }]
  await engine.ask('bulkUpdateMetadata', { params: { project }, body: { data: rating } })
  const handed = [{ type: 'asset' as const, id, attributes: { path: pathOf('Brücke.JPG') } }]
  await engine.ask('writeSideFiles', { body: { data: handed, meta: { language: 'en' } } })
  const sideFile = await disk.readFile(pathOf('Brücke.xmp'.normalize('NFD')), 'utf8')
  expect(sideFile).toContain('Exposure2012="+1.35"')
  expect(sideFile).toContain('Rating="4"')

  await rename('Brücken'.normalize('NFD')) // the form that is pasted from the Finder
  await rename('Brücke')
  await engine.ask('deleteAsset', { params: { asset: id }, query: { _trash: true } })
  expect(await readdir(engine.photographs)).toEqual([])
  expect(await engine.trash()).toHaveLength(2)
})

test('a side file with another spelling of its name stays with its photograph, with all edits', async () => {
  const folder = `${engine.photographs}/cases`
  await engine.write({
    'cases/DSC_1.JPG': {},
    'cases/dsc_1.xmp': edited,
    'cases/DSC_2.JPG': {},
    'cases/dsc_2.jpg.xmp': edited,
  })
  const { id: project } = await engine.openProject(folder)
  await engine.scanned(project)
  const [{ id, attributes } = expect.fail(), other] = await engine.images(project)
  expect([attributes.file_types, other!.attributes.file_types]).toEqual([['JPG', 'xmp'], ['JPG']])
  const patch = [{ type: 'metadata' as const, id, attributes: { rating: '4' } }]
  await engine.ask('bulkUpdateMetadata', { params: { project }, body: { data: patch } })
  const handed = [{ type: 'asset' as const, id, attributes: { path: `${folder}/DSC_1.JPG` } }]
  await engine.ask('writeSideFiles', { body: { data: handed } })
  const sideFile = await disk.readFile(`${folder}/dsc_1.xmp`, 'utf8')
  expect(sideFile).toContain('Exposure2012="+1.35"')
  expect(sideFile).toContain('Rating="4"')
  const names = [`${folder}/A`, `${folder}/B`].map((path, at) => ({
    type: 'asset' as const,
    id: [id, other!.id][at]!,
    attributes: { path },
  }))
  expect((await engine.ask('renameAssets', { body: { data: names } })).status).toBe(200)
  expect((await readdir(folder)).sort()).toEqual(['A.JPG', 'A.xmp', 'B.JPG', 'B.JPG.xmp'])
})

test('a linked folder with an accent in its name adds no photograph twice', async () => {
  const folder = 'Brücke'.normalize('NFD')
  await engine.write({ [`linked/${folder}/A.JPG`]: {} })
  await symlink(folder, `${engine.photographs}/linked/Zoo`)
  const { id } = await engine.openProject(`${engine.photographs}/linked`)
  await engine.scanned(id)
  expect(await engine.images(id)).toHaveLength(1)
})

test('a folder that macOS refuses to read does not count as empty', async () => {
  await engine.write({ 'refused/A.JPG': {} })
  const { id } = await engine.openProject(`${engine.photographs}/refused`)
  const told = await engine.until(() =>
    engine.heard('project_status_changed').find(({ data, meta }) => data.id === id && meta?.errors?.length),
  )
  expect(told.meta?.errors).toEqual([{ title: SCAN_PROBLEMS.unreadable }])
})

test('a dropped or chosen path gets the known spelling only if both spellings lead to the same file', async () => {
  const [usual, other] = ['ä', 'ä'.normalize('NFD')].map(name => `${engine.photographs}/${name}`) as [string, string]
  await disk.writeFile(other, '')
  expect(await disk.inOneSpelling(other)).toBe(other)
  await disk.link(other, usual)
  expect(await disk.inOneSpelling(other)).toBe(usual)
})

test('a disk that distinguishes two spellings keeps both', async () => {
  const names = ['ü.JPG', 'ü.JPG'.normalize('NFD'), 'é.JPG'.normalize('NFD')]
  await engine.write(Object.fromEntries(names.map(name => [`two/${name}`, 'a photograph'])))
  expect((await disk.readdir(`${engine.photographs}/two`)).sort()).toEqual(names.sort())
})

const edited = `<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
  <rdf:Description rdf:about="" xmlns:crs="http://ns.adobe.com/camera-raw-settings/1.0/" crs:Exposure2012="+1.35"/>
</rdf:RDF></x:xmpmeta>`
