/*
 * Turns keyboard commands into changes of the filters in the app store. The star and colour
 * commands share filterByKey, which first makes sure that the project lists the filter type and
 * then acts by whether the panel is open.
 */
import { appStore } from '../../core/store.ts'
import { clickFilterValue, openFilters } from '../../filters/clicks.ts'
import { filtersOpenSet } from '../../images/images.ts'
import type { FilterType, FilterValue } from '../../images/model/filter.ts'
import { selectActiveFilterTypes, selectActiveProjectId } from '../../projects/select.ts'
import { addActiveFilterType } from '../../projects/state.ts'

/**
 * Returns a function, so nothing is dispatched while the table below is built.
 */
const stars = (rating: number) => () => filterByKey('SHOW_BY_RATING', rating)
const color = (label: string) => () => filterByKey('SHOW_BY_COLOR', label)

/**
 * The keys do the same as a click on the value. A closed panel hides its filters, so there they can only add a value.
 */
export const filterCommands = {
  TOGGLE_FILTERS: () => void appStore.dispatch(filtersOpenSet(!appStore.getState().images.filtersOpen)),
  FILTER_BY_RATING_1: stars(1),
  FILTER_BY_RATING_2: stars(2),
  FILTER_BY_RATING_3: stars(3),
  FILTER_BY_RATING_4: stars(4),
  FILTER_BY_RATING_5: stars(5),
  FILTER_BY_COLOR_RED: color('Red'),
  FILTER_BY_COLOR_YELLOW: color('Yellow'),
  FILTER_BY_COLOR_GREEN: color('Green'),
  FILTER_BY_COLOR_BLUE: color('Blue'),
  FILTER_BY_COLOR_PURPLE: color('Purple'),
}

function filterByKey(type: FilterType, value: FilterValue): void {
  const state = appStore.getState()
  const projectId = selectActiveProjectId(state)
  // Without this the value could be set for a type that the project does not list as active. With
  // no project open the step is skipped.
  if (projectId && !selectActiveFilterTypes(state).includes(type))
    appStore.dispatch(addActiveFilterType({ projectId, filter: type }))
  const { filtersOpen, savedFilters } = state.images
  // Closed, the key adds to the saved values, and the Set drops duplicates: [3] and 2 give [3, 2],
  // and a second 2 changes nothing.
  if (filtersOpen) clickFilterValue(appStore, type, value)
  else openFilters(appStore, type, [...new Set([...(savedFilters[type]?.param ?? []), value])])
}
