// Recognises files by size and time, without reading them. Copies, cards and side files rely on this.

export interface Facts {
  size: number
  mtimeMs: number
}

const QUARTER = 15 * 60_000
const FARTHEST = 26 * 3600_000

/**
 * Disks store times in steps of this many milliseconds. Memory cards and sticks have the longest steps, and copying a
 * file there rounds its time.
 */
const STEPS = [1000, 2000]
/** The difference that precise disks and copying programs cause for the same moment. */
const FINEST = 10

/**
 * Whether two times can mean the same moment after rounding. Two full steps on the same disk are different moments,
 * because photographs of a burst often have the same size and are only two seconds apart.
 */
function isSameMoment(one: number, other: number): boolean {
  const apart = Math.abs(one - other)
  const isOn = (step: number) => Math.round(one) % step === 0 || Math.round(other) % step === 0
  return apart <= FINEST || STEPS.some(step => apart < step && isOn(step))
}

/**
 * Returns by how much a clock has shifted between two times, or NaN if they are unrelated. Memory cards and sticks
 * store local time without a time zone. After a clock change or in another country, all their files appear some hours
 * older or newer.
 */
export function clockShift(before: number, now: number): number {
  const shift = Math.round((now - before) / QUARTER) * QUARTER
  return Math.abs(shift) <= FARTHEST && isSameMoment(before + shift, now) ? shift : Number.NaN
}

export const isSameFile = (one: Facts, other: Facts): boolean =>
  one.size === other.size && !Number.isNaN(clockShift(one.mtimeMs, other.mtimeMs))

/** Ratings for other programs are written into copies. These grow by at most this many bytes and keep their time. */
const MOST_WRITTEN = 256 * 1024
export const maybeWrittenInto = (one: Facts, copy: Facts): boolean =>
  Math.abs(copy.size - one.size) < MOST_WRITTEN && isSameFile({ ...one, size: copy.size }, copy)

/** Returns the stored form, which lists the size and time of each file. */
export const stampFrom = (files: (Facts | undefined)[]): string =>
  files.map(facts => (facts ? `${facts.size}:${Math.round(facts.mtimeMs)}` : '-')).join(' ')
