import { formatLocaleList, type ListType } from './lists.ts'
import { useTranslation } from './useTranslation.ts'

/** The items as a sentence lists them. */
export function LocaleList({ items, type }: { items: readonly (string | number)[]; type?: ListType }) {
  return formatLocaleList(useTranslation().locale, items, type)
}
