/*
 * Draws the rows of a combobox and the popup that holds them. The combobox passes all entries
 * through `ComboboxMenuItem`, which picks the element by the entry's type. Options are kept out of
 * the tab order, and the active one is marked by a property, not by focus.
 */
import type { ReactNode } from 'react'
import { MenuItemButton } from '../menus/MenuItemButton.tsx'
import { MenuDivider, MenuSectionHeading } from '../menus/MenuParts.tsx'
import { MenuPopup, type MenuPopupProps } from '../menus/MenuPopup.tsx'
import type { ComboboxEntry } from './entries.tsx'

interface ComboboxMenuItemProps {
  id?: string
  item: ComboboxEntry
  /** Whether the arrow keys have reached this entry. */
  isActive?: boolean
  onClick?: (item: ComboboxEntry) => void
  children?: ReactNode
}

export function ComboboxMenuItem({ id, item, isActive, onClick, children }: ComboboxMenuItemProps) {
  // Dividers and headings return before the button is made, so they get no id, option role or
  // click handler.
  if (item.type === 'divider') return <MenuDivider />
  if (item.type === 'section-heading') return <MenuSectionHeading>{children}</MenuSectionHeading>
  return (
    <MenuItemButton
      id={id}
      role="option"
      aria-selected={!!isActive}
      tabIndex={-1}
      isActive={isActive}
      onClick={() => onClick?.(item)}
    >
      {children}
    </MenuItemButton>
  )
}

/** The list below its input, exactly as wide. The keyboard stays with the input. */
export function ComboboxPopup(props: Omit<MenuPopupProps, 'role' | 'placement' | 'matchWidth'>) {
  return (
    <div className="relative">
      <MenuPopup {...props} role="listbox" placement="bottom-start" matchWidth />
    </div>
  )
}
