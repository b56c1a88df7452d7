/*
 * Checks how a click on a filter value changes the values held. `filterClick` only chooses an
 * action, so each case passes that action through the images reducer and looks at the state that
 * results.
 */
import { expect, test } from 'vitest'
import { imagesInitialState, imagesReducer } from '../images/images.ts'
import type { FilterType, FilterValue } from '../images/model/filter.ts'
import { filterClick } from './clicks.ts'

type Values = FilterValue[] | undefined
test.each<[what: string, type: FilterType, clicked: FilterValue, held: Values, allButOne: boolean, expected: Values]>([
  ['adds a value', 'SHOW_BY_RATING', 3, [5], false, [5, 3]],
  ['removes one of several values', 'SHOW_BY_RATING', 3, [5, 3], false, [5]],
  ['removes an empty filter', 'SHOW_BY_RATING', 3, [3], false, undefined],
  ['shows all but one', 'SHOW_BY_RATING', 3, undefined, true, [null, 1, 2, 4, 5]],
  ['shows everything again after a second click', 'SHOW_BY_RATING', 3, [5, null, 4, 1, 2], true, undefined],
  [
    'switches to all but another value',
    'SHOW_BY_TAG',
    'rejected',
    ['untagged', 'rejected'],
    true,
    ['tagged', 'untagged'],
  ],
])('%s', (_, type, clicked, held, allButOne, expected) => {
  // Without held values the filter is absent rather than empty, so an expected `undefined` means
  // that the whole entry is gone after the click.
  const filters = held ? { [type]: { type, param: held } } : {}
  const after = imagesReducer({ ...imagesInitialState, filters }, filterClick(filters, type, clicked, allButOne))
  expect(after.filters[type]?.param).toEqual(expected)
})
