/**
 * Sorts records by text in the language of the page, unless the caller supplies its own way of
 * sorting for the key.
 */
export type SortDirection = 'asc' | 'desc'
type Sort<Item> = (records: readonly Item[], direction: SortDirection) => Item[]

/** Sorts records by a text property. `comparators` can sort some keys differently. */
export function sortProjects<Key extends string, Item extends Record<Key, string>>(
  records: readonly Item[],
  key: Key,
  direction: SortDirection,
  comparators: Partial<Record<string, Sort<Item>>> = {},
): Item[] {
  const custom = comparators[key]
  if (custom) return custom(records, direction)
  // Without a document or a language, undefined selects the default locale of the runtime.
  const { compare } = new Intl.Collator(globalThis.document?.documentElement.lang || undefined)
  const sorted = records.toSorted((a, b) => compare(a[key], b[key]))
  // Reversing also turns round the order of equal records.
  return direction === 'desc' ? sorted.reverse() : sorted
}
