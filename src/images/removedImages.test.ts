import { expect, test, vi } from 'vitest'
import { whileRemoving, withoutRemoved } from './removedImages.ts'

test('a list requested before an image was removed does not bring it back', async () => {
  const images = [{ id: 'stays' }, { id: 'goes' }]
  const clock = vi.spyOn(performance, 'now').mockReturnValue(1)
  const { promise, resolve: end } = Promise.withResolvers<void>()
  const leaving = whileRemoving(['goes'], promise)
  expect(withoutRemoved(images, 1)).toEqual([{ id: 'stays' }])
  clock.mockReturnValue(2)
  end()
  await leaving
  expect(withoutRemoved(images, 1)).toEqual([{ id: 'stays' }])
  // An image that could not be deleted is on every later list, even on one that is requested at once.
  expect(withoutRemoved(images, 2)).toEqual(images)
})
