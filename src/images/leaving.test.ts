import { expect, test } from 'vitest'
import { whileLeaving, withoutLeaving } from './leaving.ts'

test('a list that was asked for before an image had gone does not bring it back', async () => {
  const images = [{ id: 'stays' }, { id: 'goes' }]
  const before = performance.now()
  const { promise, resolve: end } = Promise.withResolvers<void>()
  const leaving = whileLeaving(['goes'], promise)
  expect(withoutLeaving(images, performance.now())).toEqual([{ id: 'stays' }])
  end()
  await leaving
  expect(withoutLeaving(images, before)).toEqual([{ id: 'stays' }])
  // One that could not be deleted is on every later list.
  expect(withoutLeaving(images, performance.now() + 1)).toEqual(images)
})
