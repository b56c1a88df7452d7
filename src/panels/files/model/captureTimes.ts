import { captureDate, readDate } from '../../../ui/locales/dates.ts'

export const offsetUnits = ['year', 'month', 'day', 'hour', 'minute', 'second'] as const
export type OffsetUnit = (typeof offsetUnits)[number]
/** By how much capture times are moved. */
export type Offsets = Record<OffsetUnit, number>
export const noOffsets: Offsets = { year: 0, month: 0, day: 0, hour: 0, minute: 0, second: 0 }

/** By the calendar: a month after 31 January is the last day of February. */
export const shifted = (time: number, offsets: Offsets): number =>
  offsetUnits.reduce((date, unit) => date.add(offsets[unit], unit), captureDate(time)).valueOf()

/**
 * What leads from one time to another, in days at most: months differ in length, and would move other photographs by
 * another span of time.
 */
export function offsetsBetween(from: number, to: number): Offsets {
  const seconds = Math.ceil((to - from) / 1000) // of a photograph that was taken within a second, the whole one is typed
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

/** Completes a date as it is typed: "9/3" becomes "09/03/". null for what no date can begin with. */
export function typedDate(text: string, former: string): string | null {
  const typed = text.trim().replace(/[-.]/g, '/')
  if (typed.length > 10 || !/^\d*(\/\d*){0,2}$/.test(typed)) return null
  return typed.length > former.length ? completed(typed, '/') : typed
}

/** The same for a time, with seconds, of 12 or 24 hours. */
export function typedTime(text: string, former: string): string | null {
  const typed = text.trimStart()
  if (!/^\d*(:\d*){0,2} ?([ap]m?)?$/i.test(typed) || typed.length > (Number.parseInt(typed, 10) > 12 ? 8 : 11))
    return null
  if (typed.length <= former.length) return typed
  const upper = completed(typed.toUpperCase(), ':')
  return upper.replace(/^(\d\d:\d\d:\d\d) ?([AP])$/, '$1 $2M')
}

/** Two digits each for the first two numbers, and the sign after them, once: many type it, too. */
const completed = (text: string, sign: '/' | ':'): string =>
  text
    .replace(sign + sign, sign)
    .replace(new RegExp(`^(\\d)${sign}`), `0$1${sign}`)
    .replace(new RegExp(`^(\\d\\d${sign})(\\d)${sign}`), `$10$2${sign}`)
    .replace(/^(\d\d:\d\d:)(\d)(?= |[AP])/, '$10$2')
    .replace(new RegExp(`^(\\d\\d(?:${sign}\\d\\d)?)$`), `$1${sign}`)
