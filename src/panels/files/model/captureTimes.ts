import { captureDate, readDate } from '../../../ui/locales/dates.ts'

export const offsetUnits = ['year', 'month', 'day', 'hour', 'minute', 'second'] as const
export type OffsetUnit = (typeof offsetUnits)[number]
/** The difference to add to capture times. */
export type Offsets = Record<OffsetUnit, number>
export const noOffsets: Offsets = { year: 0, month: 0, day: 0, hour: 0, minute: 0, second: 0 }

/** Adds the offsets by the calendar: one month after 31 January is the last day of February. */
export const shifted = (time: number, offsets: Offsets): number =>
  offsetUnits.reduce((date, unit) => date.add(offsets[unit], unit), captureDate(time)).valueOf()

/**
 * Returns the difference between two times in days and smaller units. Months have different lengths, and would move
 * other photographs by a different amount.
 */
export function offsetsBetween(from: number, to: number): Offsets {
  // the typed time has no fractions, so a photograph taken during that second is rounded
  const seconds = Math.ceil((to - from) / 1000)
  const whole = (unit: number, inLarger = Number.POSITIVE_INFINITY) => Math.trunc(seconds / unit) % inLarger || 0
  return { ...noOffsets, day: whole(86_400), hour: whole(3600, 24), minute: whole(60, 60), second: whole(1, 60) }
}

export function readTypedTime(date: string, time: string) {
  const isDateRight = readDate(date, 'date') !== null
  const isTimeRight = readDate(time, 'time') !== null || readDate(time, 'time24h') !== null
  return {
    isDateRight,
    isTimeRight,
    time: readDate(`${date} ${time}`, 'date', 'time') ?? readDate(`${date} ${time}`, 'date', 'time24h'),
  }
}

/** Completes a date while it is typed: "9/3" becomes "09/03/". Returns null if no date can start like this. */
export function typedDate(text: string, former: string): string | null {
  const typed = text.trim().replace(/[-.]/g, '/')
  if (typed.length > 10 || !/^\d*(\/\d*){0,2}$/.test(typed)) return null
  return typed.length > former.length ? completed(typed, '/') : typed
}

/** Completes a time with seconds while it is typed, in 12 or 24 hours. */
export function typedTime(text: string, former: string): string | null {
  const typed = text.trimStart()
  if (!/^\d*(:\d*){0,2} ?([ap]m?)?$/i.test(typed) || typed.length > (Number.parseInt(typed, 10) > 12 ? 8 : 11))
    return null
  if (typed.length <= former.length) return typed
  const upper = completed(typed.toUpperCase(), ':')
  return upper.replace(/^(\d\d:\d\d:\d\d) ?([AP])$/, '$1 $2M')
}

/**
 * Pads the first two numbers to two digits, and adds the separator after them. If it was also typed, it is not doubled.
 */
const completed = (text: string, sign: '/' | ':'): string =>
  text
    .replace(sign + sign, sign)
    .replace(new RegExp(`^(\\d)${sign}`), `0$1${sign}`)
    .replace(new RegExp(`^(\\d\\d${sign})(\\d)${sign}`), `$10$2${sign}`)
    .replace(/^(\d\d:\d\d:)(\d)(?= |[AP])/, '$10$2')
    .replace(new RegExp(`^(\\d\\d(?:${sign}\\d\\d)?)$`), `$1${sign}`)
