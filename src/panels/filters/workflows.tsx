/*
 * Connects filter changes and project loading to their side effects. One workflow registers
 * listeners that show the FilterSummary toast; the other watches the project in the store and adds
 * filter types once its metadata has been read. Neither does anything until it is called, and the
 * second needs the store passed in.
 */
import { isAnyOf } from '@reduxjs/toolkit'
import { openProjectReady } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'
import { memoize } from '../../core/memoize.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectHasActiveFilters } from '../../filters/activeFilters.ts'
import { selectToolbarFilterTypes } from '../../filters/counts.ts'
import {
  allButOneFilterSet,
  allFiltersCleared,
  filterCleared,
  filtersOpenSet,
  filtersReplaced,
  filterValueAdded,
  filterValueRemoved,
} from '../../images/images.ts'
import { ProjectStatus } from '../../projects/model/project.ts'
import { selectActiveFilterTypes, selectImagesProject } from '../../projects/select.ts'
import { addActiveFilterType } from '../../projects/state.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { FilterSummary } from './toast/FilterSummary.tsx'

/**
 * An action that changes filters but is missing from this list shows no toast.
 */
const isFilterChange = isAnyOf(
  filterValueAdded,
  filterValueRemoved,
  allButOneFilterSet,
  filterCleared,
  allFiltersCleared,
  filtersReplaced,
)
/**
 * Every caller uses the same toast id, so that quick changes share one message. The element takes
 * no props, because FilterSummary reads the filters itself.
 */
const showFilterSummary = () => toast.info(<FilterSummary />, { id: 'filter-toasts', duration: 3000 })

/** Shows a message with the current filters after each change, and when a shoot opens with filters. */
export function filterToastWorkflow(): void {
  listen({
    matcher: isFilterChange,
    effect: ({ payload }) => {
      // An action can ask for silence with suppressToast. The optional chaining is needed for
      // actions without a payload.
      if (!payload?.suppressToast) showFilterSummary()
    },
  })
  listen({
    actionCreator: openProjectReady,
    effect(_, { getState }) {
      if (selectHasActiveFilters(getState())) showFilterSummary()
    },
  })
  listen({
    actionCreator: filtersOpenSet,
    effect(_, { getState, getOriginalState }) {
      // Looks at the state before the action as well as after it, so a switch that turns the last
      // active filters off is also reported. With no filters on either side, nothing is shown.
      if (selectHasActiveFilters(getState()) || selectHasActiveFilters(getOriginalState())) showFilterSummary()
    },
  })
}

/**
 * Adds filters for ratings that were made in the camera. A new shoot opens before its files are read, so these are
 * found later.
 */
export function offeredFiltersWorkflow(store: AppStore): void {
  observe(store, selectReadProject, (now, before) => {
    // Continues only when the same project goes from unread to read. Switching to a project that
    // has already been read changes the id and stops here, as does having no project.
    if (!now.isRead || before.isRead || now.id !== before.id || !now.id) return
    const shown = selectActiveFilterTypes(store.getState())
    for (const filter of selectToolbarFilterTypes(store.getState()))
      if (!shown.includes(filter)) store.dispatch(addActiveFilterType({ projectId: now.id, filter }))
  })
}
/**
 * Memoized so that the same id and flag can give the same object again; a new literal on each call
 * would look like a change to anything that compares by identity.
 */
const readProject = memoize((id: string | undefined, isRead: boolean) => ({ id, isRead }))
const selectReadProject = (state: RootState) => {
  const project = selectImagesProject(state)
  // The status is a set of bits, so this tests one of them. Without a project it counts as 0,
  // which means not read.
  return readProject(project?.id, ((project?.status ?? 0) & ProjectStatus.MetadataRead) !== 0)
}
