import { isAnyOf } from '@reduxjs/toolkit'
import { listen } from '../../core/listeners.ts'
import { selectHasActiveFilters } from '../../filters/inForce.ts'
import {
  allButOneFilterSet,
  allFiltersCleared,
  filterCleared,
  filtersOpenSet,
  filtersReplaced,
  filterValueAdded,
  filterValueRemoved,
} from '../../images/images.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { FilterSummary } from './toast/FilterSummary.tsx'

const isFilterChange = isAnyOf(
  filterValueAdded,
  filterValueRemoved,
  allButOneFilterSet,
  filterCleared,
  allFiltersCleared,
  filtersReplaced,
)
const tellFilters = () => toast.info(<FilterSummary />, { id: 'filter-toasts', duration: 3000 })

/** Says in words what is shown after each change of the filters. */
export function filterToastWorkflow(): void {
  listen({
    matcher: isFilterChange,
    effect: ({ payload }) => {
      if (!payload?.suppressToast) tellFilters()
    },
  })
  listen({
    actionCreator: filtersOpenSet,
    effect(_, { getState, getOriginalState }) {
      if (selectHasActiveFilters(getState()) || selectHasActiveFilters(getOriginalState())) tellFilters()
    },
  })
}
