import { expect, test } from 'vitest'
import { turnedCrop } from '../develop/level.ts'
import { cropToShow, cropToTell, turnToShow, turnToTell } from './toldTurn.ts'

test.each([
  ['a photograph as its camera stored it', { orientation: 6, rotation: 6 }, 8, 8],
  ['a HEIC file, upright already', { orientation: 6, rotation: 1 }, 6, 3],
  ['a HEIC file that nobody has turned', { orientation: 8, rotation: 1 }, 1, 8],
  ['a mirrored photograph', { orientation: 5, rotation: 1 }, 3, 7],
])('the turn of %s is converted for other programs and back', (_, stored, shown, told) => {
  expect(turnToTell(shown, stored)).toBe(told)
  expect(turnToShow(told, stored)).toBe(shown)
})

/** The displayed picture has a mark near its upper left corner. Each row tells where the file has it. */
test.each([
  [1, 1, { left: 0, top: 0.1, right: 0.2, bottom: 0.4 }],
  [2, 1, { left: 0.8, top: 0.1, right: 1, bottom: 0.4 }],
  [4, 1, { left: 0, top: 0.6, right: 0.2, bottom: 0.9 }],
  [5, 1, { left: 0.1, top: 0, right: 0.4, bottom: 0.2 }],
  [7, 1, { left: 0.6, top: 0.8, right: 0.9, bottom: 1 }],
  [6, 6, { left: 0, top: 0.1, right: 0.2, bottom: 0.4 }],
  [6, 1, { left: 0.1, top: 0.8, right: 0.4, bottom: 1 }],
])('a crop is converted to the stored picture: orientation %i, rotation %i', (orientation, rotation, edges) => {
  const stored = { orientation, rotation, width: 3000, height: 2000 }
  const crop = { left: 0, top: 0.1, right: 0.2, bottom: 0.4, angle: 0 }
  expect(cropToTell(crop, stored)).toEqual({ ...edges, angle: 0 })
  expect(cropToShow({ ...edges, angle: 0 }, stored)).toEqual(crop)
})

test('a levelled crop of a mirrored photograph leans to the other side in the file, and keeps its size', () => {
  const stored = { orientation: 5, rotation: 1, width: 3000, height: 2000 }
  const crop = turnedCrop(5, { width: 2000, height: 3000 })
  const told = cropToTell(crop, stored)
  const expected = turnedCrop(-5, { width: 3000, height: 2000 })
  for (const edge of ['left', 'top', 'right', 'bottom', 'angle'] as const) {
    expect(told[edge]).toBeCloseTo(expected[edge], 5)
    expect(cropToShow(told, stored)[edge]).toBeCloseTo(crop[edge], 5)
  }
})
