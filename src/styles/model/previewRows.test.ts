import { expect, test } from 'vitest'
import { pairsOf, previewRows } from './previewRows.ts'

test.each([
  [0, []],
  [1, [1]],
  [3, [2, 1]],
  [4, [2, 1, 1]],
  [5, [2, 1, 2]],
  [8, [2, 1, 2, 1, 2]],
])('%i pairs', (count, rows) => {
  const pairs = Array.from({ length: count }, (_, at) => at)
  expect(previewRows(pairs).map(row => row.length)).toEqual(rows)
  expect(previewRows(pairs).flat()).toEqual(pairs)
})

test('an odd picture has no partner', () =>
  expect(pairsOf(['a', 'b', 'c'])).toEqual([{ before: 'a', after: 'b' }, { before: 'c' }]))
