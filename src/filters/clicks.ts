import type { AppStore } from '../core/store.ts'
import {
  allButOneFilterSet,
  filterCleared,
  filtersOpenSet,
  filtersReplaced,
  filterValueAdded,
  filterValueRemoved,
  viewRestored,
} from '../images/images.ts'
import {
  allButOneValues,
  buildAllButOneFilter,
  type Filters,
  type FilterType,
  type FilterValue,
} from '../images/model/filter.ts'
import { selectEffectiveFilters } from './inForce.ts'

type Store = Pick<AppStore, 'getState' | 'dispatch'>

/** A click on a value, its key, and what the explainers offer. With `allButOne` every other value is shown. */
export const clickFilterValue = (store: Store, type: FilterType, value: FilterValue, allButOne = false): void =>
  void store.dispatch(filterClick(selectEffectiveFilters(store.getState()), type, value, allButOne))

export function filterClick(filters: Filters, filterType: FilterType, filterParam: FilterValue, allButOne: boolean) {
  const change = { filterType, filterParam }
  const current = filters[filterType]?.param ?? []
  if (allButOne) {
    const others = buildAllButOneFilter(change)?.param ?? []
    const isUndone = !allButOneValues([...others, filterParam], filterParam, current)
    return isUndone ? filterCleared({ filterType }) : allButOneFilterSet(change)
  }
  if (!current.includes(filterParam)) return filterValueAdded(change)
  return current.length === 1 ? filterCleared({ filterType }) : filterValueRemoved(change)
}

/**
 * Opens the panel with these values, beside what was put aside with it. All in one change: after the first of two, another
 * photograph would be looked at.
 */
export function openFilters(store: Store, type: FilterType, param: readonly FilterValue[]): void {
  const { filtersOpen, savedFilters } = store.getState().images
  if (filtersOpen) setFilterValues(store, type, param)
  else {
    store.dispatch(viewRestored({ savedFilters: { ...savedFilters, [type]: { type, param } } }))
    store.dispatch(filtersOpenSet(true))
  }
}

/** Without values the kind filters nothing. */
export function setFilterValues(store: Store, type: FilterType, param: readonly FilterValue[] | null): void {
  const { filters } = store.getState().images
  if (param?.length) store.dispatch(filtersReplaced({ filters: { ...filters, [type]: { type, param } } }))
  else store.dispatch(filterCleared({ filterType: type }))
}
