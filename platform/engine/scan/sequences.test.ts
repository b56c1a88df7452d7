import { expect, test } from 'vitest'
import { tryAll } from '../../../test/sequences.ts'

test.each(['JPG, seconds, with stars', 'NEF, one second, refreshed', 'JPG+NEF, fractions, with stars, refreshed'])(
  'photographs keep what was decided about them in any two steps of other programs (%s)',
  async kind => {
    expect((await tryAll(kind, 2)).wrong).toEqual([])
  },
)
