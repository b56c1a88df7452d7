import { type DateFormat, describeDate, writeDate } from './dates.ts'
import { useTranslation } from './useTranslation.ts'

interface DateTextProps {
  value: number
  format: DateFormat | 'descriptiveDatetime'
}

/** Shows a capture date in one of its fixed formats, or the time of a change in the user's language. */
export function DateText({ value, format }: DateTextProps) {
  const { locale, timeZone } = useTranslation()
  return format === 'descriptiveDatetime' ? describeDate(value, locale, timeZone) : writeDate(value, format)
}
