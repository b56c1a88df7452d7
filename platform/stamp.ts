// How a file is known again without reading it: by its size and time, as copies, cards and side files are.

export interface Facts {
  size: number
  mtimeMs: number
}

const QUARTER = 15 * 60_000
const FARTHEST = 26 * 3600_000

/** Disks count time in steps, cards and sticks in the longest ones: whatever copies a file there rounds its time. */
const STEPS = [1000, 2000]
/** What finer disks and copying programs make of one moment. */
const FINEST = 10

/** Steps of one disk lie apart: frames of a burst are often of one size, and two seconds make another one. */
function isSameMoment(one: number, other: number): boolean {
  const apart = Math.abs(one - other)
  const isOn = (step: number) => Math.round(one) % step === 0 || Math.round(other) % step === 0
  return apart <= FINEST || STEPS.some(step => apart < step && isOn(step))
}

/**
 * Cards and sticks keep the time of day, without a zone: in the night when the clocks change, or in another country, all
 * their files are some hours older or younger. By how much, or NaN where the times have nothing to do with each other.
 */
export function clockShift(before: number, now: number): number {
  const shift = Math.round((now - before) / QUARTER) * QUARTER
  return Math.abs(shift) <= FARTHEST && isSameMoment(before + shift, now) ? shift : Number.NaN
}

export const isSameFile = (one: Facts, other: Facts): boolean =>
  one.size === other.size && !Number.isNaN(clockShift(one.mtimeMs, other.mtimeMs))

/** What other programs are to read is written into copies: they are larger by as much at most, and keep their time. */
export const MOST_WRITTEN = 256 * 1024
export const maybeWrittenInto = (one: Facts, copy: Facts): boolean =>
  Math.abs(copy.size - one.size) < MOST_WRITTEN && isSameFile({ ...one, size: copy.size }, copy)

/** As it is noted, of each file. */
export const stampFrom = (files: (Facts | undefined)[]): string =>
  files.map(facts => (facts ? `${facts.size}:${Math.round(facts.mtimeMs)}` : '-')).join(' ')
