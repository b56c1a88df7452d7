/** The selection in a list of cards, AI presets or photographs. */
export interface ListSelection {
  selected: ReadonlySet<string>
  /** The item that was clicked last, where a range begins. */
  anchor: string | null
}
export const nothingSelected: ListSelection = { selected: new Set(), anchor: null }

export interface ListClick {
  id: string
  /** Selects everything from the anchor to this item. */
  range?: boolean
  /** Adds or removes this item. */
  multi?: boolean
  /** The secondary button was clicked, which opens a menu for the selection. */
  opensMenu?: boolean
}

/** Returns the selection after a click. `items` are the ids of the list, in order. */
export function selectByClick(
  selection: ListSelection,
  { id, range, multi, opensMenu }: ListClick,
  items: readonly string[],
  isSelectable: (id: string) => boolean = () => true,
): ListSelection {
  const selected = new Set(items.filter(item => selection.selected.has(item))) // the others have left the list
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
