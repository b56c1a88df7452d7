import { useMemo, useState } from 'react'
import { platform } from '../../core/platform.ts'
import { type ListSelection, nothingSelected, selectByClick } from './selection.ts'

interface Options {
  initialSelections?: readonly string[]
  /** Another key takes the initial selection anew. */
  initializationKey?: string
  /** Whether an item can be part of a range. */
  getIsItemSelectable?: (id: string) => boolean
  /** Every click adds or removes one. */
  metaKeyLock?: boolean
}

/** A click, or the key that stands for one. */
type Press = Pick<UIEvent, 'type' | 'detail' | 'stopPropagation'> & Pick<MouseEvent, 'shiftKey' | 'ctrlKey' | 'metaKey'>

/** The key that adds to a selection. */
export const isMultiKey = ({ ctrlKey, metaKey }: Pick<Press, 'ctrlKey' | 'metaKey'>) =>
  platform === 'macOS' ? metaKey : ctrlKey

/** A list whose items are selected as in a file manager. */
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
    /** Gives what is selected then. */
    itemClicked(event: Press, id: string): Item[] {
      const opensMenu = event.type === 'contextmenu'
      if (!opensMenu) event.stopPropagation() // a click beside the items selects none
      if (event.detail > 1 && !opensMenu) return selectedItems // the first one of a double click has done it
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
