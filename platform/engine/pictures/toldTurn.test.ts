import { expect, test } from 'vitest'
import { turnToShow, turnToTell } from './toldTurn.ts'

test.each([
  ['a photograph as its camera stored it', { orientation: 6, rotation: 6 }, 8, 8],
  ['a HEIC file, upright already', { orientation: 6, rotation: 1 }, 6, 3],
  ['a HEIC file that nobody has turned', { orientation: 8, rotation: 1 }, 1, 8],
  ['a mirrored photograph', { orientation: 5, rotation: 1 }, 3, 3],
])('the turn of %s is told as other programs count it, and comes back', (_, stored, shown, told) => {
  expect(turnToTell(shown, stored)).toBe(told)
  expect(turnToShow(told, stored)).toBe(shown)
})
