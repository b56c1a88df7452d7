// How a file is known again: by its size and time. Whatever asks "is this still the file that was read?" asks here.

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

/** The same at its own place, where no disk has rounded its time: only the clock may have changed. */
export function isUntouched(one: Facts, other: Facts): boolean {
  const shift = Math.abs(other.mtimeMs - one.mtimeMs) % QUARTER
  return isSameFile(one, other) && Math.min(shift, QUARTER - shift) <= FINEST
}

// ------------------------------------------------------------------------------------------ as it is noted

const SIDE_FILE = ' and a side file'
const AWAY = '-'

/** Of all photographs of one shot, in the order of their types, and whether a side file lies beside them. */
export function stampFrom(photographs: (Facts | undefined)[], hasSideFile = false): string {
  const stamps = photographs.map(facts => (facts ? `${facts.size}:${Math.round(facts.mtimeMs)}` : AWAY))
  return stamps.join(' ') + (hasSideFile ? SIDE_FILE : '')
}
export const photographsOf = (stamp: string) => stamp.replace(SIDE_FILE, '')
export const withSideFile = (stamp: string) => photographsOf(stamp) + SIDE_FILE
/** Nothing of it is there: its drive may have gone. */
export const isAway = (stamp: string) => !/\d/.test(stamp)

/** Whether these are the photographs that were read, side files aside. */
export function areSamePhotographs(before: string, now: string): boolean {
  const [one, other] = [before, now].map(photographsOf)
  if (one === other) return true
  const [its, others] = [one!, other!].map(stamp => stamp.split(' '))
  return (
    its!.length === others!.length && its!.every((part, at) => part === others![at] || isSamePart(part, others![at]!))
  )
}
function isSamePart(one: string, other: string): boolean {
  return one !== AWAY && other !== AWAY && isSameFile(factsOf(one), factsOf(other))
}
/** What is noted of each photograph; nothing for one that was away. */
export const notedIn = (stamp: string): (Facts | undefined)[] =>
  photographsOf(stamp)
    .split(' ')
    .map(part => (isAway(part) ? undefined : factsOf(part)))

function factsOf(part: string): Facts {
  const [size, mtimeMs] = part.split(':').map(Number)
  return { size: size!, mtimeMs: mtimeMs! }
}

/** As the disk tells the time of the same photographs now: other disks round it, and clocks change. */
export const notedAnew = (before: string, now: string): string =>
  areSamePhotographs(before, now) && !isAway(now) ? before.replace(photographsOf(before), photographsOf(now)) : before

/** By how much the clock has changed between two notes of the same photographs; NaN where these are others. */
export function stampShift(before: string, now: string): number {
  const [one] = notedIn(before)
  const [other] = notedIn(now)
  return one && other && areSamePhotographs(before, now) ? clockShift(one.mtimeMs, other.mtimeMs) : Number.NaN
}

/** The same photographs, and no side file has come or gone. */
export const isUnchanged = (before: string, now: string): boolean =>
  areSamePhotographs(before, now) && before.endsWith(SIDE_FILE) === now.endsWith(SIDE_FILE)
