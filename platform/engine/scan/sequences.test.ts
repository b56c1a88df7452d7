import { expect, test } from 'vitest'
import { tryAll } from '../../../test/everyOrder.ts'
import { trial } from '../../../test/sequences.ts'

test.each(['JPG, seconds, with stars', 'NEF, one second, refreshed', 'JPG+NEF, fractions, with stars, refreshed'])(
  'photographs keep what was decided about them in any two steps of other programs (%s)',
  async kind => {
    expect((await tryAll(trial, kind, 2)).wrong).toEqual([])
  },
)

test.each([
  ['JPG+NEF, fractions', '2 merged, 2 renamed'],
  ['JPG+NEF, fractions', '1 converted into a folder, 1 without its RAW file'],
  ['JPG+NEF, seconds', '1 copied, 1 converted into a folder'],
  ['JPG+NEF, seconds, with stars', '1 without its JPEG, 1 converted'],
  ['JPG+NEF, fractions, refreshed', '1 converted into a folder, all moved into a folder here'],
  ['JPG+NEF, one second, refreshed', '1 deleted, 2 without its JPEG'],
  ['JPG, fractions, refreshed', '1 exported, 1 deleted'],
  ['JPG+NEF, seconds, with stars, refreshed', '1 retouched, all moved into a folder here'],
  ['NEF, two in one second', '2 converted, 2 deleted'],
  ['NEF, two in one second', '3 converted, 2 deleted'],
])('the same with a third step (%s: %s)', async (kind, after) => {
  expect((await tryAll(trial, kind, 3, after)).wrong).toEqual([])
})
