/*
 * Runs a single assertion over a table of cases for adding and removing sort options, with the
 * buttons and the selection expected after each toggle.
 */
import { expect, test } from 'vitest'
import { type SortOption, toggledSortOptions } from './sortOptions.ts'

// The first column only names the test through %s, so the callback ignores it.
test.each<[string, visible: string[], option: SortOption, current: string, expected: object]>([
  [
    'a new option is selected at once',
    ['captureTime'],
    'filename',
    'captureTime',
    { visible: ['captureTime', 'filename'], current: 'filename' },
  ],
  [
    'if the selected option is removed, the first remaining one is selected',
    ['captureTime', 'filename'],
    'captureTime',
    'captureTime',
    { visible: ['filename'], current: 'filename' },
  ],
  [
    'if another option is removed, the selection stays',
    ['captureTime', 'filename'],
    'filename',
    'captureTime',
    { visible: ['captureTime'], current: 'captureTime' },
  ],
])('%s', (_, visible, option, current, expected) => {
  expect(toggledSortOptions(visible, option, current)).toEqual(expected)
})
