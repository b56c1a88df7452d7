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
import { selectEffectiveFilters } from './activeFilters.ts'

type Store = Pick<AppStore, 'getState' | 'dispatch'>

/**
 * Applies a click on a filter value. Its key and the explainers use this too. With `allButOne`, all other values are
 * shown.
 */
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
 * Opens the filter panel with these values, along with the filters saved when it was closed. This is one change: after
 * the first of two, another photograph could become active.
 */
export function openFilters(store: Store, type: FilterType, param: readonly FilterValue[]): void {
  const { filtersOpen, savedFilters } = store.getState().images
  if (filtersOpen) setFilterValues(store, type, param)
  else {
    store.dispatch(viewRestored({ savedFilters: { ...savedFilters, [type]: { type, param } } }))
    store.dispatch(filtersOpenSet(true))
  }
}

/** Sets the values of a filter. Without values, the filter is removed. */
export function setFilterValues(store: Store, type: FilterType, param: readonly FilterValue[] | null): void {
  const { filters } = store.getState().images
  if (param?.length) store.dispatch(filtersReplaced({ filters: { ...filters, [type]: { type, param } } }))
  else store.dispatch(filterCleared({ filterType: type }))
}
