/*
 * Checks how ratingZone maps a pointer position to a star, to the edge beside the row, or to null.
 */
import { expect, test } from 'vitest'
import { ratingZone } from './ratingZone.ts'

/**
 * Each star is 50 / 5 = 10 px wide, so x = 110 gives ceil(10 / 50 * 5) = 1.
 */
const row = { left: 100, width: 50 }

test.each([
  ['the first star', 100, true, 1],
  ['the end of the first star', 110, true, 1],
  ['the last star', 150, true, 5],
  ['before the stars', 99, true, 'edge'],
  ['after the stars', 151, true, 'edge'],
  ['before them, where there is no colour', 90, false, 1],
  ['after them, where there is no colour', 170, false, 5],
] as const)('%s', (_, x, canChangeColor, expected) => expect(ratingZone(x, row, canChangeColor)).toBe(expected))

test('a row that is not drawn has no stars', () => expect(ratingZone(0, { left: 0, width: 0 }, true)).toBeNull())
