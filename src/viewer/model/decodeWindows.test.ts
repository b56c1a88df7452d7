import { expect, test } from 'vitest'
import { decodeOrder, listOrder, passingOrder, sceneNeighbours, thumbnailOrder } from './decodeWindows.ts'

test.each([
  ['forwards', 10, 9, [10, 11, 12, 9, 13, 14, 8]],
  ['backwards', 10, 11, [10, 9, 8, 11, 7, 6, 12]],
  ['at the start', 0, null, [0, 1, 2, 3, 4]],
  ['at the end', 19, 18, [19, 18, 17]],
])('around the active image: %s', (_, index, previous, expected) => {
  expect(decodeOrder(index, previous, 20, { ahead: 4, behind: 2 })).toEqual(expected)
})

test.each([
  ['pictures that are ready in time come first', 3, 2, 4, [7, 8, 9, 6, 5, 4]],
  ['backwards', 10, 11, 2, [8, 7, 6, 9]],
  ['a fast machine prepares the next one', 3, 2, 1, [4, 5, 6]],
  ['the last one is always prepared', 18, 17, 8, [19]],
])('while a key is held: %s', (_, index, previous, lead, expected) => {
  expect(passingOrder(index, previous, 20, lead, 3)).toEqual(expected)
})

test('the next jumps between scenes are prepared, too', () => {
  const scenes = ['a', 'a', 'b', 'b', 'c', 'd']
  const images = {
    length: scenes.length,
    at: (index: number) => (scenes[index] ? { id: String(index), sceneId: scenes[index] } : undefined),
    indexOf: Number,
  }
  expect(sceneNeighbours(images, 2, 0)).toEqual([4, 5, 0])
  expect(sceneNeighbours(images, 2, 4)).toEqual([0, 4])
})

test('thumbnails: first the next ones and both ends, then the visible list, then all others by distance', () => {
  const depth = { ahead: 200, behind: 100 }
  const listed = listOrder({ first: 3000, last: 3010 }, -1)
  expect([listed.slice(0, 10).at(-1), listed[10], listed[29], listed[30], listed.at(-1)]).toEqual([
    3009, 2999, 2980, 3010, 3019,
  ])
  const { order, exact } = thumbnailOrder(500, 499, 5000, listed, depth)
  expect(order.slice(0, 8)).toEqual([500, 501, 502, 499, 0, 4999, 503, 504])
  expect(order.slice(26, exact)).toEqual(listed)
  expect(order.slice(exact, exact + 2)).toEqual([1, 4998])
  expect([Math.min(...order.slice(exact + 22)), Math.max(...order.slice(exact + 22))]).toEqual([400, 700])
  expect(new Set(order).size).toBe(order.length)
  expect(thumbnailOrder(500, 499, 5000, listed, depth, true).order.slice(0, 42)).toEqual([...listed, 500, 501])
})
