import { expect, test } from 'vitest'
import { filmstripItemSize, filmstripStarts } from './filmstrip.ts'

const look = { assessmentDisplayMode: 'full', showFilenames: false, showRatings: true } as const

test('items are as large as what they show', () => {
  expect(filmstripItemSize({ ...look, onBottom: true })).toEqual({ width: 146, height: 133 })
  expect(filmstripItemSize({ ...look, onBottom: false })).toEqual({ width: 164, height: 115 })
  expect(filmstripItemSize({ ...look, onBottom: false, assessmentDisplayMode: 'hidden', showRatings: false })).toEqual({
    width: 146,
    height: 101,
  })
})

test('scenes stand apart, and the end has its place', () => {
  const starts = filmstripStarts(4, 100, index => ['a', 'a', 'b', undefined][index])
  expect([...starts]).toEqual([0, 101, 209, 318, 427, 483])
  expect([...filmstripStarts(0, 100, () => 0)]).toEqual([0, 56])
})
