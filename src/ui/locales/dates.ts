import dayjs from 'dayjs'
import customParseFormat from 'dayjs/plugin/customParseFormat.js'
import utc from 'dayjs/plugin/utc.js'
import { memoize } from '../../core/memoize.ts'

dayjs.extend(utc)
dayjs.extend(customParseFormat)

/** Formats of capture dates. They are the same in every language, because they are also typed. */
export const dateFormats = {
  date: 'DD/MM/YYYY',
  time: 'hh:mm:ss A',
  time24h: 'HH:mm:ss',
  captureDatetime: 'YYYY-MM-DDTHH:mm:ss',
} as const
export type DateFormat = keyof typeof dateFormats

/**
 * Returns a camera's time as a date. Cameras know no time zone, so their time is read and written as UTC and never
 * changes.
 */
export function captureDate(time: number): dayjs.Dayjs {
  return dayjs.utc(time)
}

export function writeDate(time: number, format: DateFormat): string {
  return captureDate(time).format(dateFormats[format])
}

/** Returns the time of a text in exactly these formats, separated by spaces, or null for any other text. */
export function readDate(text: string, ...formats: DateFormat[]): number | null {
  const date = dayjs.utc(text, formats.map(format => dateFormats[format]).join(' '), true)
  return date.isValid() ? date.valueOf() : null
}

/** Writes the time of a change in the user's language and time zone. */
export function describeDate(time: number | string | Date, locale: string, timeZone?: string): string {
  return formatterOf(locale, timeZone).format(new Date(time))
}
/** The formatter is remembered, because making one takes longer than drawing the whole line that it is for. */
const formatterOf = memoize(
  (locale: string, timeZone?: string) =>
    new Intl.DateTimeFormat(locale, { dateStyle: 'medium', timeStyle: 'short', timeZone }),
)
