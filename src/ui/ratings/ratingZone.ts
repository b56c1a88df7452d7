export type Stars = 1 | 2 | 3 | 4 | 5
/** The star under the pointer, or "edge" beside the stars, where the colour label is. */
export type RatingZone = Stars | 'edge' | null

export function ratingZone(x: number, row: { left: number; width: number }, canChangeColor: boolean): RatingZone {
  if (row.width <= 0) return null
  const distance = x - row.left
  if (canChangeColor && (distance < 0 || distance > row.width)) return 'edge'
  return Math.min(Math.max(Math.ceil((distance / row.width) * 5), 1), 5) as Stars
}
