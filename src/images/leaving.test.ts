import { expect, test, vi } from 'vitest'
import { whileLeaving, withoutLeaving } from './leaving.ts'

test('a list that was asked for before an image had gone does not bring it back', async () => {
  const images = [{ id: 'stays' }, { id: 'goes' }]
  const clock = vi.spyOn(performance, 'now').mockReturnValue(1)
  const { promise, resolve: end } = Promise.withResolvers<void>()
  const leaving = whileLeaving(['goes'], promise)
  expect(withoutLeaving(images, 1)).toEqual([{ id: 'stays' }])
  clock.mockReturnValue(2)
  end()
  await leaving
  expect(withoutLeaving(images, 1)).toEqual([{ id: 'stays' }])
  // One that could not be deleted is on every later list, also on one that is asked for at once.
  expect(withoutLeaving(images, 2)).toEqual(images)
})
