/** What is chosen in a list: of cards, styles or photographs. */
export interface ListSelection {
  selected: ReadonlySet<string>
  /** Where a range begins: the item that was clicked last. */
  anchor: string | null
}
export const nothingSelected: ListSelection = { selected: new Set(), anchor: null }

export interface ListClick {
  id: string
  /** Up to here, from the anchor. */
  range?: boolean
  /** One more, or one less. */
  multi?: boolean
  /** The secondary button: a menu opens for what is selected. */
  opensMenu?: boolean
}

/** The selection after a click. `items` are those of the list in their order. */
export function selectByClick(
  selection: ListSelection,
  { id, range, multi, opensMenu }: ListClick,
  items: readonly string[],
  isSelectable: (id: string) => boolean = () => true,
): ListSelection {
  const selected = new Set(items.filter(item => selection.selected.has(item))) // others have left the list
  const isSelected = selected.has(id)
  const from = selection.anchor === null ? -1 : items.indexOf(selection.anchor)
  if (range && from >= 0) {
    if (isSelected) return selection
    const to = items.indexOf(id)
    const between = items.slice(Math.min(from, to), Math.max(from, to) + 1)
    return { selected: selected.union(new Set(between.filter(isSelectable))), anchor: id }
  }
  if (isSelected && opensMenu) return selection
  if (isSelected && selected.size === 1) return nothingSelected
  if (isSelected && multi) {
    selected.delete(id)
    return { selected, anchor: selection.anchor }
  }
  return { selected: multi ? selected.add(id) : new Set([id]), anchor: id }
}
