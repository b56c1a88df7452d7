/*
 * Gathers what the menu needs to know from the app state and the focused element into one plain
 * object. Ratings, colours and tags of the selection are reduced to a single value, or to
 * undefined if there is no single one.
 */
import type { RootState } from '../core/store.ts'
import {
  selectFiltersOpen,
  selectSelectedImageColors,
  selectSelectedImageCount,
  selectSelectedImageRatings,
  selectSelectedImageTags,
} from '../images/select.ts'
import { FilmstripVisibility } from '../preferences/model/preferences.ts'
import { selectFilmstripPosition, selectFilmstripVisibility } from '../preferences/select.ts'
import type { MenuValues } from './model/menu.ts'
import { whenExpressionTokenValues } from './whenTokens.ts'

export const menuValuesOf = (state: RootState): MenuValues => ({
  tokens: whenExpressionTokenValues(state, document.activeElement),
  selectedImageCount: selectSelectedImageCount(state),
  filtersOpen: selectFiltersOpen(state),
  isFilmstripVisible: selectFilmstripVisibility(state) === FilmstripVisibility.alwaysOn,
  filmstripPosition: selectFilmstripPosition(state),
  soleTagTypeAmongstSelectedImages: only(selectSelectedImageTags(state)),
  soleRatingAmongstSelectedImages: only(selectSelectedImageRatings(state)),
  soleColorRatingAmongstSelectedImages: only(selectSelectedImageColors(state)),
})

/**
 * Looks at the length alone: [3] gives 3, while [], [3, 5] and even [3, 3] give undefined.
 */
const only = <Value>(values: readonly Value[]): Value | undefined => (values.length === 1 ? values[0] : undefined)
