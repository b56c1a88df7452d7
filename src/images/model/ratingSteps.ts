import type { Rating } from './image.ts'

/** A change by one star. */
export type RatingStep = 'increment' | 'decrement'
export const isRatingStep = (value: unknown): value is RatingStep => value === 'increment' || value === 'decrement'

export function stepRating(rating: Rating | null, step: RatingStep): Rating | null {
  const stars = (rating ?? 0) + (step === 'increment' ? 1 : -1)
  return stars < 1 ? null : (Math.min(stars, 5) as Rating)
}
