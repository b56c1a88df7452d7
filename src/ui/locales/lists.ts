export type ListType = 'conjunction' | 'disjunction'

/** Writes a list: "1, 2, and 3", or "1, 2, or 3" as a disjunction. */
export function formatLocaleList(
  locale: string,
  words: readonly (string | number)[],
  type: ListType = 'conjunction',
): string {
  return new Intl.ListFormat(locale, { type }).format(words.map(String))
}
