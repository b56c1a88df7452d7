import { expect, test } from 'vitest'
import { stepRating } from './ratingSteps.ts'

test('stars go up to five and down to none', () => {
  const ratings = [null, 1, 3, 5] as const
  expect(ratings.map(rating => stepRating(rating, 'increment'))).toEqual([1, 2, 4, 5])
  expect(ratings.map(rating => stepRating(rating, 'decrement'))).toEqual([null, null, 2, 4])
})
