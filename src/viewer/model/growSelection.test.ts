import { expect, test } from 'vitest'
import { changedEnd, growSelection, type SelectionStep } from './growSelection.ts'

// Ten images, four in a row of the grid.
test.each<[SelectionStep, selected: number[], anchor: number, expected: number[], end: number | undefined]>([
  ['SELECT_NEXT_IMAGE', [5], 5, [5, 6], 6],
  ['SELECT_NEXT_IMAGE', [3, 4, 5], 5, [4, 5], 4],
  ['SELECT_NEXT_IMAGE', [8, 9], 8, [8, 9], undefined],
  ['SELECT_NEXT_IMAGE', [], 5, [5, 6], 5],
  ['SELECT_PREVIOUS_IMAGE', [5, 6, 7], 5, [5, 6], 6],
  ['SELECT_PREVIOUS_IMAGE', [5], 5, [4, 5], 4],
  ['SELECT_PREVIOUS_IMAGE', [0], 0, [0], undefined],
  ['SELECT_TO_FIRST_IMAGE', [2, 7], 2, [0, 1, 2], 0],
  ['SELECT_TO_LAST_IMAGE', [2, 7], 7, [7, 8, 9], 7],
  ['SELECT_NEXT_GRID_ROW', [1], 1, [1, 2, 3, 4, 5], 5],
  ['SELECT_NEXT_GRID_ROW', [7], 7, [7, 8, 9], 9],
  ['SELECT_NEXT_GRID_ROW', [0, 1, 2, 3, 4, 5], 5, [4, 5], 4],
  ['SELECT_NEXT_GRID_ROW', [4, 5], 5, [5], 5],
  ['SELECT_PREVIOUS_GRID_ROW', [2], 2, [0, 1, 2], 0],
  ['SELECT_PREVIOUS_GRID_ROW', [1, 2, 3, 4, 5, 6], 1, [1, 2], 2],
])('%s of %j with %i active selects %j', (step, selected, anchor, expected, end) => {
  const before = Uint32Array.from(selected)
  const after = growSelection(step, before, anchor, { count: 10, columns: 4 })
  expect([...after]).toEqual(expected)
  expect(changedEnd(before, after)).toBe(end)
})
