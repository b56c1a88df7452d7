import { expect, test } from 'vitest'
import { isSameFile } from './stamp.ts'

const taken = Date.UTC(2026, 9, 25, 0, 30, 7, 480)
const MINUTE = 60_000

test.each([
  ['unchanged', 0, true],
  ['copied to a stick, which stores only even seconds', 1520 - 1000, true],
  ['copied to a stick and rounded down', -1480, true],
  ['after the night in which summer time ends', 60 * MINUTE, true],
  ['in Nepal', -(5 * 60 + 45) * MINUTE, true],
  ['the next photograph of a burst', 120, false],
  ['a photograph taken some seconds later', 2400, false],
  ['twenty minutes later', 20 * MINUTE, false],
  ['the same time on another day', 48 * 60 * MINUTE, false],
])('a file is recognised by its size and time: %s', (_, later, isSame) => {
  expect(isSameFile({ size: 5, mtimeMs: taken }, { size: 5, mtimeMs: taken + later })).toBe(isSame)
  expect(isSameFile({ size: 5, mtimeMs: taken }, { size: 6, mtimeMs: taken + later })).toBe(false)
})

test('photographs on a card with times one step apart are different', () => {
  expect(isSameFile({ size: 5, mtimeMs: 8000 }, { size: 5, mtimeMs: 10_000 })).toBe(false)
})
