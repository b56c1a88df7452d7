import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningEngine, startEngine } from '../../test/engine.ts'
import { builtInStyles } from './styles.ts'

let engine: RunningEngine
beforeAll(async () => {
  engine = await startEngine()
})
afterAll(() => engine.end())

test('photographers begin, rename and delete their own styles; those of the maker stay', async () => {
  const styles = async () => (await engine.ask('listStyles', {})).body
  const [made] = await styles()
  const { body: own } = await engine.ask('createStyle', { query: { name: '2026' } })
  expect(own).toMatchObject({ name: '2026', author: 'User', status: 'Incomplete', model_id: null })
  const renaming = await engine.ask('updateStyle', { body: { style_id: own.id, id: own.id, name: 'Weddings' } })
  expect(renaming.status).toBe(200)

  await engine.kill()
  await engine.start()
  const names = builtInStyles.map(({ name }) => name)
  expect((await styles()).map(({ name }) => name)).toEqual([...names, 'Weddings'])

  expect((await engine.ask('deleteStyle', { query: { style_id: own.id } })).status).toBe(200)
  expect((await engine.ask('deleteStyle', { query: { style_id: made!.id } })).status).toBe(403)
  expect((await engine.ask('updateStyle', { body: { style_id: made!.id, name: 'Mine' } })).status).toBe(403)
  expect((await styles()).map(({ name }) => name)).toEqual(names)
})
