const PREPARED = 4

/** Returns the items nearest to one item of a list, those before it first. */
export function neighboursOf<Item>(items: readonly Item[], isIt: (item: Item) => boolean): Item[] {
  const place = items.findIndex(isIt)
  if (place < 0) return []
  const distance = (item: Item) => Math.abs(items.indexOf(item) - place)
  return items
    .filter((_, index) => index !== place)
    .sort((a, b) => distance(a) - distance(b))
    .slice(0, PREPARED)
}
