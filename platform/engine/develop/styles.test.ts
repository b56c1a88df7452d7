import { readFile } from 'node:fs/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { readThumbnailPack } from '../../../src/clients/engine/thumbnailPack.ts'
import { type RunningEngine, startEngine } from '../../../test/engine.ts'
import { nilStyleId, packs, pictures } from '../contract.ts'
import { profileOfJpeg } from './jpeg.ts'
import { builtInStyles } from './styles.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

test('photographers can create, rename and delete their own styles, but not those of the maker', async () => {
  const styles = async () => (await engine.ask('listStyles', {})).body
  const [made] = await styles()
  const { body: own } = await engine.ask('createStyle', { query: { name: '2026' } })
  expect(own).toMatchObject({ name: '2026', author: 'User', status: 'Incomplete', model_id: null })
  const renaming = await engine.ask('updateStyle', { body: { style_id: own.id, id: own.id, name: 'Weddings' } })
  expect(renaming.status).toBe(200)

  const { body: second } = await engine.ask('createStyle', { query: { name: 'Weddings' } })
  expect(second.name, 'two of one name would be one snapshot').toBe('Weddings 2')
  await engine.ask('updateStyle', { body: { style_id: second.id, name: 'Weddings 2' } })
  await engine.ask('updateStyle', { body: { style_id: own.id, name: made!.name } })
  await engine.ask('updateStyle', { body: { style_id: own.id, name: 'Weddings' } })

  await engine.kill()
  await engine.start()
  const names = builtInStyles.map(({ name }) => name)
  expect((await styles()).map(({ name }) => name)).toEqual([...names, 'Weddings', 'Weddings 2'])

  expect((await engine.ask('deleteStyle', { query: { style_id: second.id } })).status).toBe(200)
  expect((await engine.ask('deleteStyle', { query: { style_id: own.id } })).status).toBe(200)
  expect((await engine.ask('deleteStyle', { query: { style_id: made!.id } })).status).toBe(403)
  expect((await engine.ask('updateStyle', { body: { style_id: made!.id, name: 'Mine' } })).status).toBe(403)
  expect((await styles()).map(({ name }) => name)).toEqual(names)
})

const pack = async (path: string) => readThumbnailPack(await (await fetch(engine.address + path)).bytes())

test('styles are shown on landscapes until there are photographs, unless they have learned nothing', async () => {
  const [natural] = builtInStyles
  const [before, after, ...others] = await pack(packs.styleCover(natural!.id))
  expect(others).toEqual([])
  expect(profileOfJpeg(await before!.bytes())).toHaveLength(0)
  expect(profileOfJpeg(await after!.bytes()).length).toBeGreaterThan(20_000)
  expect(await pack(packs.stylePreview(natural!.id))).toHaveLength(8)
  const { body: own } = await engine.ask('createStyle', { query: { name: 'New' } })
  expect(await pack(packs.styleCover(own.id))).toEqual([])
  expect((await fetch(engine.address + pictures.styleAuthor(natural!.id))).headers.get('content-type')).toBe(
    'image/jpeg',
  )
})

test('styles are shown once on each photograph, even if it was copied, and not on those of archived shoots', async () => {
  const photographs = new URL('../../../test/photographs/', import.meta.url)
  const shoots: string[] = []
  for (const folder of ['wedding', 'selection']) {
    for (const number of [1, 2, 3, 4, 5])
      await engine.write({ [`${folder}/${number}.jpg`]: await readFile(new URL(`people-${number}.jpg`, photographs)) })
    shoots.push((await engine.openProject(`${engine.photographs}/${folder}`)).id)
    await engine.scanned(shoots.at(-1)!)
  }
  const preview = packs.stylePreview(builtInStyles[0]!.id)
  expect(await pack(preview)).toHaveLength(2 * 5)
  for (const project of shoots) await engine.ask('archiveProject', { params: { project } })
  expect(await pack(preview), 'landscapes').toHaveLength(2 * 4)
})

test('each photograph keeps its style until that is deleted', async () => {
  await engine.write({ 'shoot/A.JPG': {}, 'shoot/B.JPG': {}, 'shoot/C.JPG': {} })
  const project = (await engine.openProject(`${engine.photographs}/shoot`)).id
  await engine.scanned(project)
  const chosen = async () => (await engine.ask('getChosenStyles', { params: { project } })).body
  expect(await chosen(), 'nobody has chosen any').toEqual({ images: {} })

  const { body: own } = await engine.ask('createStyle', { query: { name: 'Mine' } })
  const [natural, mine] = [{ style_id: builtInStyles[0]!.id }, { style_id: own.id }]
  const tell = (styles: object) =>
    engine.ask('updateProject', {
      params: { project },
      body: { data: { type: 'project', id: project, attributes: styles } },
    })
  const [a, b] = (await engine.images(project)).map(({ id }) => id) as [string, string]
  await tell({ primary_style: mine, warm_styles: [natural, mine] })
  const data = [natural, mine].map((style, at) => ({ type: 'asset' as const, id: [a, b][at]!, attributes: { style } }))
  await engine.ask('setAssetStyles', { body: { data } })
  const images = { [a]: natural.style_id, [b]: mine.style_id }
  expect(await chosen()).toEqual({ primary_style: mine, warm_styles: [natural, mine], images })

  await tell({ primary_style: mine, warm_styles: [mine] })
  await tell({ primary_style: mine, warm_styles: [natural, mine] })
  expect((await chosen()).images, 'what the shoot has lost is not chosen when it comes back').toEqual({
    [b]: mine.style_id,
  })

  await engine.ask('setAssetStyles', { body: { data } })
  await engine.ask('deleteStyle', { query: { style_id: own.id } })
  await tell({ warm_styles: [natural] })
  expect(await chosen()).toEqual({ warm_styles: [natural], images: { ...images, [b]: nilStyleId } })
  await tell({ primary_style: natural, warm_styles: [natural] })
  await tell({ warm_styles: [natural] })
  expect(await chosen(), '"no style" for all').toEqual({ warm_styles: [natural], images: expect.anything() })
})
