/*
 * Both tests ask one running engine, started before them and ended after, so the styles that one
 * leaves are there for the next. The first takes a style from its beginning to its deletion and
 * ends with the built-in list alone. The second reads packs of pictures by address instead of
 * through `ask`.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { readThumbnailPack } from '../../../src/clients/engine/thumbnailPack.ts'
import { type RunningEngine, startEngine } from '../../../test/engine.ts'
import { packs, pictures } from '../contract.ts'
import { profileOfJpeg } from '../develop/jpeg.ts'
import { builtInStyles } from './styles.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

test('photographers begin, rename and delete their own styles; those of the maker stay', async () => {
  const styles = async () => (await engine.ask('listStyles', {})).body
  // The first of the list is a built-in style, as these come before the photographer's own.
  const [made] = await styles()
  // `readQuery` turns a value such as "2026" into a number; the name must still come back as text.
  const { body: own } = await engine.ask('createStyle', { query: { name: '2026' } })
  expect(own).toMatchObject({ name: '2026', author: 'User', status: 'Incomplete', model_id: null })
  const renaming = await engine.ask('updateStyle', { body: { style_id: own.id, id: own.id, name: 'Weddings' } })
  expect(renaming.status).toBe(200)

  // The new name must outlive the process, so it has to be stored by the time the renaming is
  // answered.
  await engine.kill()
  await engine.start()
  const names = builtInStyles.map(({ name }) => name)
  expect((await styles()).map(({ name }) => name)).toEqual([...names, 'Weddings'])

  expect((await engine.ask('deleteStyle', { query: { style_id: own.id } })).status).toBe(200)
  expect((await engine.ask('deleteStyle', { query: { style_id: made!.id } })).status).toBe(403)
  expect((await engine.ask('updateStyle', { body: { style_id: made!.id, name: 'Mine' } })).status).toBe(403)
  expect((await styles()).map(({ name }) => name)).toEqual(names)
})

test('a style is shown on landscapes before there are any photographs; one that has learned nothing on none', async () => {
  const pack = async (path: string) => readThumbnailPack(await (await fetch(engine.address + path)).bytes())
  const [natural] = builtInStyles
  // A cover holds exactly two pictures: the first without a colour profile, the second with one of
  // more than 20,000 bytes.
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
