/*
 * Presses star keys against a small store and checks the rating filter and the active photograph
 * after each press, with the panel closed and open.
 */
import { expect, test } from 'vitest'
import { storeWith } from '../../../test/smallProject.ts'
import { openProjectReady } from '../../core/actions.ts'
import { provideStore } from '../../core/store.ts'
import { filtersOpenSet } from '../../images/images.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import { keepShownWorkflow } from '../../viewer/workflows/keepShown.ts'
import { filterCommands } from './commands.ts'

test('a star key opens a closed panel with its value added, and keeps a matching photograph active', () => {
  const store = storeWith({ a: { rating: 3 }, b: { rating: 3 }, c: { rating: 2 } })
  provideStore(store)
  const show = (value: string) => store.dispatch(setActiveImageId({ value, trigger: 'click', navigationType: 'adhoc' }))
  // Registered before the project opens, so that the workflow sees the filter changes that follow.
  keepShownWorkflow(store, ({ id }) => show(id))
  store.dispatch(openProjectReady({ id: 'p', activeFilters: [] }))
  store.dispatch(filtersOpenSet(true))
  filterCommands.FILTER_BY_RATING_3()
  store.dispatch(filtersOpenSet(false))
  // Activates 'c' by hand, although its rating of 2 does not match the filter yet.
  show('c')
  const now = () => [store.getState().images.filters.SHOW_BY_RATING?.param, store.getState().viewer.activeImageId]

  filterCommands.FILTER_BY_RATING_2()
  expect(now()).toEqual([[3, 2], 'c'])
  store.dispatch(filtersOpenSet(false))
  // Pressed with the panel closed again: 2 is neither removed nor added twice.
  filterCommands.FILTER_BY_RATING_2()
  expect(now()).toEqual([[3, 2], 'c'])
  // The last press opened the panel, so now the key removes 2. 'c' no longer matches and 'b' takes
  // over.
  filterCommands.FILTER_BY_RATING_2()
  expect(now()).toEqual([[3], 'b'])
})
