import type { MouseEvent, ReactNode } from 'react'
import { useStore } from 'react-redux'
import type { AppStore } from '../../core/store.ts'
import { selectEffectiveFilters } from '../../filters/activeFilters.ts'
import { setFilterValues } from '../../filters/clicks.ts'
import { filterValueAdded } from '../../images/images.ts'
import { allButOneValues, type FilterType, type FilterValue } from '../../images/model/filter.ts'
import { DropdownMenu, type DropdownMenuProps } from '../../ui/menus/DropdownMenu.tsx'
import type { DropdownItems } from '../../ui/menus/dropdownItems.tsx'
import { menuPopupZIndex } from '../../ui/menus/MenuPopup.tsx'
import { PulsingCountIndicator } from '../../ui/progress/PulsingCountIndicator.tsx'
import { type FilterButtonProps, FilterMenuButton } from './FilterMenuButton.tsx'

interface FilterMenuProps
  extends Pick<DropdownMenuProps, 'open' | 'setOpen'>,
    Pick<FilterButtonProps, 'icon' | 'isActive' | 'percentComplete' | 'tooltip' | 'children'> {
  label: string
  /** Creates the items, only while the menu is open. */
  items: () => DropdownItems
}

/** The button of a filter with its menu. */
export function FilterMenu({ open, setOpen, label, items, ...button }: FilterMenuProps) {
  return (
    <DropdownMenu
      open={open}
      setOpen={setOpen}
      label={label}
      host={<FilterMenuButton {...button} aria-label={label} isOpen={open} onClick={() => setOpen(!open)} />}
      items={open ? items() : []}
      offset={6}
      zIndex={menuPopupZIndex}
      popupClassName="min-w-48"
    />
  )
}

/** Whether the click selects all values except the clicked one. */
export const isAllButOne = (event: MouseEvent) => event.metaKey || event.ctrlKey

/** Returns a handler for clicks in a list where several values can be chosen. */
export function useValueClick(type: FilterType, allValues: readonly FilterValue[]) {
  const store = useStore() as AppStore
  return (event: MouseEvent, value: FilterValue) => {
    const current = selectEffectiveFilters(store.getState())[type]?.param ?? []
    if (isAllButOne(event) && allValues.length > 1 && allValues.includes(value))
      setFilterValues(store, type, allButOneValues(allValues, value, current))
    else store.dispatch(filterValueAdded({ filterType: type, filterParam: value }))
  }
}

interface CountedLabelProps {
  children: ReactNode
  count: number
  /** Whether the engine is still finding more. */
  filterCountLoading?: boolean
}

/** A line of a menu with its number of photographs. */
export const CountedLabel = ({ children, count, filterCountLoading }: CountedLabelProps) => (
  <span className="flex min-w-0 grow items-center justify-between gap-4">
    <span className="flex min-w-[100px] items-center gap-2">{children}</span>
    {filterCountLoading ? (
      <PulsingCountIndicator count={count} className="flex w-8 justify-end" />
    ) : (
      <span className="tabular-nums">{groupThousands(count)}</span>
    )}
  </span>
)

/** Formats a number in the same way for all languages, so that columns keep their width. */
export const groupThousands = (count: number): string => count.toLocaleString('en-US')
