import { TIMES_DIFFER } from '../../../files.ts'

const QUARTER = 15 * 60_000
const FARTHEST = 26 * 3600_000

/**
 * Cards keep the time of day, without a zone: in the night when the clocks change, or in another country, all their files
 * are some hours older or younger. By how much, or NaN where the times have nothing to do with each other.
 */
export function clockShift(before: number, now: number): number {
  const shift = Math.round((now - before) / QUARTER) * QUARTER
  return Math.abs(now - before - shift) <= TIMES_DIFFER && Math.abs(shift) <= FARTHEST ? shift : Number.NaN
}
