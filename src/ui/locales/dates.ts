import dayjs from 'dayjs'
import customParseFormat from 'dayjs/plugin/customParseFormat.js'
import utc from 'dayjs/plugin/utc.js'
import { remember } from '../../core/remember.ts'

dayjs.extend(utc)
dayjs.extend(customParseFormat)

/** Shapes of capture dates. They are the same in every language, since they are also typed. */
export const dateFormats = {
  date: 'DD/MM/YYYY',
  time: 'hh:mm:ss A',
  time24h: 'HH:mm:ss',
  captureDatetime: 'YYYY-MM-DDTHH:mm:ss',
} as const
export type DateFormat = keyof typeof dateFormats

/** Cameras know no time zone: their wall time is read and written as UTC, so it stays what it was. */
export function captureDate(time: number): dayjs.Dayjs {
  return dayjs.utc(time)
}

export function writeDate(time: number, format: DateFormat): string {
  return captureDate(time).format(dateFormats[format])
}

/** The time that a text tells in exactly these formats, parted by blanks; null for any other text. */
export function readDate(text: string, ...formats: DateFormat[]): number | null {
  const date = dayjs.utc(text, formats.map(format => dateFormats[format]).join(' '), true)
  return date.isValid() ? date.valueOf() : null
}

/** When something was made or changed, in the user's language and time zone. */
export function describeDate(time: number | string | Date, locale: string, timeZone?: string): string {
  return formatterOf(locale, timeZone).format(new Date(time))
}
/** To make one takes longer than to draw the whole line that it is for. */
const formatterOf = remember(
  (locale: string, timeZone?: string) =>
    new Intl.DateTimeFormat(locale, { dateStyle: 'medium', timeStyle: 'short', timeZone }),
)
