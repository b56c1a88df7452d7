/*
 * Checks at which widths categories move into the menu, and that the current one keeps a place in
 * the row while at least one fits.
 */
import { expect, test } from 'vitest'
import { fitTabs } from './fitTabs.ts'

/** The widths of the tabs, with gaps of 8 between them. */
const widths = { all: 50, categories: [100, 100, 100], more: 30, archived: 70 }

// All three categories need 50 + 300 + 70 and 4 gaps of 8, which is 452.
test.each([
  [452, 'all', 'abc', ''],
  [451, 'all', 'ab', 'c'], // "all", a, b and "more" need 382
  [382, 'all', 'ab', 'c'],
  [381, 'all', 'a', 'bc'],
  [381, 'c', 'c', 'ab'],
  [382, 'c', 'ac', 'b'],
  [382, 'b', 'ab', 'c'],
  [100, 'all', '', 'abc'],
  [100, 'c', '', 'abc'],
])('%i pixels with "%s" open show "%s"', (available, current, shown, hidden) => {
  const fitting = fitTabs([...'abc'], current, available, widths)
  expect([fitting.shown.join(''), fitting.hidden.join('')]).toEqual([shown, hidden])
})

test('nothing is hidden if there are no categories', () => {
  // The two fixed tabs alone need 128, so this also covers a row that is too narrow.
  expect(fitTabs([], 'all', 10, { ...widths, categories: [] })).toEqual({ shown: [], hidden: [] })
})
