import { useMemo, useState } from 'react'
import { platform } from '../../core/platform.ts'
import { type ListSelection, nothingSelected, selectByClick } from './selection.ts'

interface Options {
  initialSelections?: readonly string[]
  /** A new key applies the initial selection again. */
  initializationKey?: string
  /** Whether an item can be part of a range. */
  getIsItemSelectable?: (id: string) => boolean
  /** Makes every click add or remove one item. */
  metaKeyLock?: boolean
}

/** A click, or a key press that stands for one. */
type Press = Pick<UIEvent, 'type' | 'detail' | 'stopPropagation'> & Pick<MouseEvent, 'shiftKey' | 'ctrlKey' | 'metaKey'>

/** Whether the key that adds to a selection is held. */
export const isMultiKey = ({ ctrlKey, metaKey }: Pick<Press, 'ctrlKey' | 'metaKey'>) =>
  platform === 'macOS' ? metaKey : ctrlKey

/** Manages a list whose items are selected as in a file manager. */
export function useProjectListSelection<Item extends { id: string }>(items: readonly Item[], options: Options = {}) {
  const { initialSelections, initializationKey, getIsItemSelectable, metaKeyLock } = options
  const [selection, setSelection] = useState<ListSelection>(() => selectionOf(initialSelections))
  const [seenKey, setSeenKey] = useState(initializationKey)
  if (initializationKey !== seenKey) {
    setSeenKey(initializationKey)
    if (initializationKey) setSelection(selectionOf(initialSelections))
  }
  const selectedIn = ({ selected }: ListSelection) => items.filter(({ id }) => selected.has(id))
  const selectedItems = useMemo(() => items.filter(({ id }) => selection.selected.has(id)), [items, selection])
  return {
    selectedItems,
    activeId: selection.anchor,
    isItemSelected: (id: string) => selection.selected.has(id),
    /** Returns the items that are selected after the click. */
    itemClicked(event: Press, id: string): Item[] {
      const opensMenu = event.type === 'contextmenu'
      if (!opensMenu) event.stopPropagation() // a click beside the items would clear the selection
      if (event.detail > 1 && !opensMenu) return selectedItems // the first click has done it
      const click = { id, range: event.shiftKey, multi: metaKeyLock || isMultiKey(event), opensMenu }
      const ids = items.map(item => item.id)
      const next = selectByClick(selection, click, ids, getIsItemSelectable)
      setSelection(next)
      return selectedIn(next)
    },
    clearSelections: () => setSelection(nothingSelected),
    selectAll: () => setSelection(selectionOf(items.map(({ id }) => id))),
    allSelected: selectedItems.length === items.length,
    noneSelected: !selectedItems.length,
  }
}

const selectionOf = (ids: readonly string[] = []): ListSelection => ({ selected: new Set(ids), anchor: null })
