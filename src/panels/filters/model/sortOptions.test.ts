import { expect, test } from 'vitest'
import { type SortOption, toggledSortOptions } from './sortOptions.ts'

test.each<[string, visible: string[], option: SortOption, current: string, expected: object]>([
  [
    'a new one holds at once',
    ['captureTime'],
    'filename',
    'captureTime',
    { visible: ['captureTime', 'filename'], current: 'filename' },
  ],
  [
    'without the one that holds, the first that stays',
    ['captureTime', 'filename'],
    'captureTime',
    'captureTime',
    { visible: ['filename'], current: 'filename' },
  ],
  [
    'without another, the same',
    ['captureTime', 'filename'],
    'filename',
    'captureTime',
    { visible: ['captureTime'], current: 'captureTime' },
  ],
])('%s', (_, visible, option, current, expected) => {
  expect(toggledSortOptions(visible, option, current)).toEqual(expected)
})
