import type { ReactNode } from 'react'

/** One row of a list of suggestions. */
export interface ComboboxEntry {
  /** An "action" can be chosen like an "item"; the others only divide the list. */
  type: 'item' | 'action' | 'divider' | 'section-heading'
  /** The key of the entry, and the text of a heading. */
  label: string
  /** Shown instead of the label, for example a translated name. */
  displayLabel?: string
  /** An element that is drawn instead of the label. */
  content?: ReactNode
  /** Labels of related items. */
  related?: readonly string[]
}

export const isSelectableMenuItem = ({ type }: ComboboxEntry) => type === 'item' || type === 'action'

export function sectionWithHeading(
  heading: string,
  entries: readonly ComboboxEntry[],
  withDivider = true,
): ComboboxEntry[] {
  return [
    ...(heading ? [{ type: 'section-heading', label: heading } as const] : []),
    ...entries,
    ...(withDivider ? [{ type: 'divider', label: 'divider' } as const] : []),
  ]
}

/** Makes an entry that adds the typed text. */
export function makeAddItemAction(label: string, verb = 'Add', size = 'small'): ComboboxEntry {
  return {
    type: 'action',
    label,
    content: <span className={size === 'small' ? 'text-10' : undefined}>{`${verb} "${label}"`}</span>,
  }
}

export const compareItemLabels = (a: ComboboxEntry, b: ComboboxEntry) =>
  (a.displayLabel ?? a.label).localeCompare(b.displayLabel ?? b.label)

/** Keeps this many selectable entries, with the headings and dividers between them. */
export function limitMenuItems(entries: readonly ComboboxEntry[], limit = 6): ComboboxEntry[] {
  let selectable = 0
  const end = entries.findLastIndex(entry => isSelectableMenuItem(entry))
  return entries.slice(0, end + 1).filter(entry => {
    if (selectable >= limit) return false
    if (isSelectableMenuItem(entry)) selectable++
    return true
  })
}
