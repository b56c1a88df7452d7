import { type DateFormat, describeDate, writeDate } from './dates.ts'
import { useTranslation } from './useTranslation.ts'

interface DateTextProps {
  value: number
  format: DateFormat | 'descriptiveDatetime'
}

/** A capture date in one of its fixed shapes, or the time of a change as the user's language tells it. */
export function DateText({ value, format }: DateTextProps) {
  const { locale, timeZone } = useTranslation()
  return format === 'descriptiveDatetime' ? describeDate(value, locale, timeZone) : writeDate(value, format)
}
