import { expect, test } from 'vitest'
import { changedDecisions, type Reading, type Since } from './decisionsInFiles.ts'

test('a photograph put back from a backup gets its old stars, unless it was rated here since', () => {
  const telling = (rating: number): Reading => ({ own: { rating } })
  const since: Since = {}
  const cleared = telling(0)
  expect(changedDecisions(telling(5), cleared, { own: 200, side: 0 }, since)).toEqual({ rating: 0 })
  const putBack = (since: Since) => changedDecisions(cleared, telling(5), { own: 100, side: 0 }, since)
  expect(putBack({ ...since, rating: 300 })).toEqual({})
  expect(putBack(since)).toEqual({ rating: 5 })
})
