/*
 * Checks `autoRated` on four images that cover a rating, a clearing, a mapping of type 'none' and
 * a missing class.
 */
import { expect, test } from 'vitest'
import type { Asset } from '../../../images/model/image.ts'
import { autoRated } from './mappings.ts'

test('each class gets its chosen rating, and all other images stay as they are', () => {
  const images = ['best', 'bad', 'average', 'unknown'].map(id => ({ id }) as Asset)
  // 'unknown' has no entry, so its class is undefined.
  const classes: Record<string, string> = { best: 'bestInScene', bad: 'undesirable', average: 'average' }
  const { decisions, counts, skipped } = autoRated(
    images,
    { bestInScene: { type: 'rating', value: 5 }, undesirable: { type: 'clear' }, average: { type: 'none' } },
    ({ id }) => classes[id],
  )
  expect(Object.fromEntries(decisions)).toEqual({ best: { rating: 5 }, bad: { rating: null, color: null } })
  // The two skipped images are 'average', mapped to 'none', and 'unknown'.
  expect([counts, skipped]).toEqual([{ rating: 1, color: 0, tag: 0, clear: 1 }, 2])
})
