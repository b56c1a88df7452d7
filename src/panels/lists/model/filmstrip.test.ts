/*
 * Checks the sizes and positions in the filmstrip against sums worked out by hand.
 */
import { expect, test } from 'vitest'
import { defaultThumbnailDisplay as look } from '../../../preferences/model/preferences.ts'
import { filmstripItemSize, filmstripLines } from './filmstrip.ts'

test('items have the size of their contents', () => {
  // 133 is 88 + 13, plus 18 for the rank strip and 14 for one line of text. On the left, the 18
  // widens the item instead: 132 + 14 + 18 = 164.
  expect(filmstripItemSize({ ...look, onBottom: true })).toEqual({ width: 146, height: 133 })
  expect(filmstripItemSize({ ...look, onBottom: false })).toEqual({ width: 164, height: 115 })
  const plain = { ...look, assessmentDisplayMode: 'hidden', showRatingsOnThumbnails: false } as const
  expect(filmstripItemSize({ ...plain, onBottom: false })).toEqual({ width: 146, height: 101 })
})

test('scenes have gaps between them, and there is space after the last one', () => {
  // A border adds 1 to each scene and a gap of 8 follows it: 101 + 100 + 8 = 209, then 209 + 101 +
  // 8 = 318.
  const lines = filmstripLines(4, 100, index => ['a', 'a', 'b', undefined][index])
  expect([0, 1, 2, 3, 4, 5].map(lines.startOf)).toEqual([0, 101, 209, 318, 427, 483])
  expect([0, 100, 101, 317.9, 318, 427, 1000].map(lines.at)).toEqual([0, 0, 1, 2, 3, 4, 4])
  expect([0, 1].map(filmstripLines(0, 100, () => 0).startOf)).toEqual([0, 56])
})
