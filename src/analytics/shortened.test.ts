/*
 * Checks that `shortened` cuts a long list and a long record alike and leaves short values alone.
 */
import { expect, test } from 'vitest'
import { shortened } from './shortened.ts'

test('an event about a whole wedding stays small, and says how many photographs it is about', () => {
  const ids = Array.from({ length: 50_000 }, (_, at) => `${at}`)
  const types = Object.fromEntries(ids.map(id => [id, ['JPG']]))
  const { image_ids, image_types, ...others } = shortened({
    image_ids: ids,
    image_types: types,
    scene_ids: ['s'],
    count: 3,
  })
  expect(image_ids).toEqual(ids.slice(0, 1000))
  // Keys that look like integers are listed in ascending order, so the record keeps the same ids
  // as the list.
  expect(Object.keys(image_types as object)).toEqual(ids.slice(0, 1000))
  expect(others).toEqual({ image_ids_total: 50_000, image_types_total: 50_000, scene_ids: ['s'], count: 3 })
})
