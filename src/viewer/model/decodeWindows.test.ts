import { expect, test } from 'vitest'
import { decodeOrder } from './decodeWindows.ts'

test.each([
  ['forwards', 10, 9, [10, 11, 12, 9, 13, 14, 8]],
  ['backwards', 10, 11, [10, 9, 8, 11, 7, 6, 12]],
  ['at the start', 0, null, [0, 1, 2, 3, 4]],
  ['at the end', 19, 18, [19, 18, 17]],
])('%s', (_, index, previous, expected) => {
  expect(decodeOrder(index, previous, 20, { ahead: 4, behind: 2 })).toEqual(expected)
})
