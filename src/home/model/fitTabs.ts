const GAP = 8

interface TabWidths {
  all: number
  categories: readonly number[]
  /** The width of the tab whose menu contains the categories that do not fit. */
  more: number
  archived: number
}

/**
 * Splits the categories into those that fit into the row of tabs and those in the menu at its end. The current one is
 * always in the row.
 */
export function fitTabs<Category extends string>(
  categories: readonly Category[],
  current: string,
  available: number,
  widths: TabWidths,
): { shown: Category[]; hidden: Category[] } {
  const rowWith = (count: number, more: boolean) => {
    const row = [widths.all, ...widths.categories.slice(0, count), ...(more ? [widths.more] : []), widths.archived]
    return row.reduce((sum, width) => sum + width, 0) + GAP * (row.length - 1)
  }
  if (rowWith(categories.length, false) <= available) return { shown: [...categories], hidden: [] }
  let count = categories.length - 1
  while (count > 0 && rowWith(count, true) > available) count--
  const shown = categories.slice(0, Math.max(count, 0))
  const at = categories.indexOf(current as Category)
  if (at >= count && count >= 1) shown.splice(-1, 1, categories[at]!)
  return { shown, hidden: categories.filter(category => !shown.includes(category)) }
}
