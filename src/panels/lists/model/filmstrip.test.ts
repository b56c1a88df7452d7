import { expect, test } from 'vitest'
import { filmstripItemSize, filmstripOffsets, indexAtOffset, scrollTarget } from './filmstrip.ts'

const look = { assessmentDisplayMode: 'full', showFilenames: false, showRatings: true } as const

test('items are as large as what they show', () => {
  expect(filmstripItemSize({ ...look, onBottom: true })).toEqual({ width: 146, height: 133 })
  expect(filmstripItemSize({ ...look, onBottom: false })).toEqual({ width: 164, height: 115 })
  expect(filmstripItemSize({ ...look, onBottom: false, assessmentDisplayMode: 'hidden', showRatings: false })).toEqual({
    width: 146,
    height: 101,
  })
})

test('scenes stand apart, and the active image is brought to its place', () => {
  const offsets = filmstripOffsets(4, 100, index => ['a', 'a', 'b', undefined][index])
  expect([...offsets]).toEqual([0, 101, 209, 318, 427])
  expect([0, 100, 101, 317.9, 318, 1000].map(offset => indexAtOffset(offsets, offset))).toEqual([0, 0, 1, 2, 3, 4])
  expect([0, 2, 3].map(index => scrollTarget(offsets, index, 100, 300))).toEqual([0, 59, 168])
  expect(scrollTarget(offsets, 3, 100, 250)).toBe(168)
  expect(scrollTarget(offsets, 3, 100, 1000)).toBe(0)
  expect([...filmstripOffsets(0, 100, () => 0)]).toEqual([0])
})
