/*
 * Checks the pure layout functions with fixed numbers: the size of the tiles, the step of an arrow
 * key and the window of shown photographs.
 */
import { expect, test } from 'vitest'
import { firstShown, surveyLayout, surveyStep } from './surveyLayout.ts'

// Four in 1600 by 500 get cells of 400 by 500. The width leaves 366 for the picture, so its height
// is 244, and 54 for frame and foot make 298.
test.each([
  [
    'four in a wide window',
    4,
    { width: 1600, height: 500 },
    'images',
    { columns: 4, tile: { width: 400, height: 298 } },
  ],
  ['a single one', 1, { width: 1600, height: 900 }, 'images', { columns: 1, tile: { width: 1303, height: 900 } }],
  ['two with faces', 2, { width: 1600, height: 900 }, 'faces', { columns: 2, tile: { width: 800, height: 900 } }],
  ['none', 0, { width: 1600, height: 900 }, 'images', { columns: 0, tile: { width: 0, height: 0 } }],
] as const)('tiles are as large as possible: %s', (_, count, area, viewType, expected) => {
  expect(surveyLayout(count, area, viewType)).toEqual(expected)
})

// Down from 3 would be 7, which is limited to 6, the last one in the shorter row.
test.each([
  ['ArrowUp', 5, 1],
  ['ArrowUp', 3, null],
  ['ArrowDown', 3, 6],
  ['ArrowDown', 6, null],
  ['ArrowDown', 1, 5],
  ['ArrowRight', 6, null],
  ['ArrowLeft', 4, 3],
  ['ArrowLeft', -1, 0],
  ['a', 1, null],
])('%s goes from %i to %s with seven photographs in rows of four', (key, at, expected) => {
  expect(surveyStep(key, at, 7, 4)).toBe(expected)
})

// From 25, the window moves back to 19, because 30 minus 11 is the last possible start.
test.each([
  ['the first ones', 0, 4, 0],
  ['those around the active one', 0, 19, 9],
  ['the same ones while the active one is among them', 9, 12, 9],
  ['the last ones after others are removed', 25, 29, 19],
  ['the same ones when there is no active one', 9, -1, 9],
])('eleven of thirty are shown: %s', (_, former, active, expected) => {
  expect(firstShown(former, { active, shown: 11, count: 30 })).toBe(expected)
})
