/*
 * Checks the columns and row heights that `gridLayout` derives from a width.
 */
import { expect, test } from 'vitest'
import { gridLayout } from './gridLayout.ts'

// In the first case, 1280 - 2 * 40 leaves 1200. 1200 / 380 rounds to 3 columns, 1200 / 3 - 2 is
// 398, and ceil(382 / 1.5) + 35 + 16 is 306.
test.each([
  [1280, 380, false, [3, 398, 306]],
  [1440, 250, false, [5, 270, 221]],
  [1440, 300, false, [5, 270, 221]],
  [1440, 380, false, [4, 338, 266]],
  [1000, 600, false, [2, 458, 346]],
  [1000, 200, true, [5, 182, 148]],
  [120, 600, false, [1, 38, 66]], // even a place that is too narrow has one column
])('%i pixels hold cells of about %i, compact: %s', (width, thumbnailWidth, isCompact, expected) => {
  const { columnCount, columnWidth, rowHeight } = gridLayout(width, thumbnailWidth, isCompact)
  expect([columnCount, columnWidth, rowHeight]).toEqual(expected)
})
