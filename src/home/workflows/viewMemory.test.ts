/*
 * Checks which view of a project is kept in openProjects, and when it is written. Each test starts
 * the workflow on a new store and makes project p ready with images a, b and c; fake timers
 * control the pause after which the active image is saved.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { storeWith } from '../../../test/smallProject.ts'
import { openProjectReady, projectActivated, windowLeaving } from '../../core/actions.ts'
import { filtersOpenSet, filterValueAdded, setSortOption, viewRestored } from '../../images/images.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import type { OpenProject } from '../../projects/model/openProjects.ts'
import { savedView, viewMemoryWorkflow } from './viewMemory.ts'

beforeEach(() => void vi.useFakeTimers())

function open() {
  const store = storeWith({ a: {}, b: {}, c: {} })
  viewMemoryWorkflow(store)
  store.dispatch(openProjectReady({ id: 'p', activeFilters: [] }))
  const show = (value: string) =>
    store.dispatch(setActiveImageId({ value, trigger: 'key_press', navigationType: 'next_prev' }))
  // Reads the store at each call, because a save may replace the record.
  return { store, show, left: () => store.getState().projects.openProjects.p }
}

test('the active image is saved after a pause or when the project is left, the view at once', () => {
  const { store, show, left } = open()
  for (const id of ['a', 'b', 'c']) show(id)
  expect(left()).toMatchObject({ activeImageId: null })
  // Each image restarted the 500 ms timer and replaced the waiting one, so a single save with c is
  // left.
  vi.advanceTimersByTime(500)
  expect(left()).toMatchObject({ activeImageId: 'c', sortOption: 'sceneRank' })
  // The clock stands still from here on: a changed view is saved at once, and so is a waiting
  // image when the window is leaving.
  store.dispatch(setSortOption('filename'))
  expect(left()).toMatchObject({ activeImageId: 'c', sortOption: 'filename' })
  show('b')
  store.dispatch(windowLeaving())
  expect(left()).toMatchObject({ activeImageId: 'b' })
})

test('a project that is left at once saves its own image, and an image of another project is never saved', () => {
  const { store, show, left } = open()
  show('b')
  store.dispatch(projectActivated({ id: 'q' }))
  // Only p was made ready, so an image that becomes active under q must not be noted for q.
  show('b')
  vi.runAllTimers()
  expect(left()).toMatchObject({ activeImageId: 'b' })
  expect(store.getState().projects.openProjects.q).toBeUndefined()
})

test('a closed filter panel hides nothing, and restores its filters even after another project', () => {
  const { store, show, left } = open()
  const filters = () => Object.keys(store.getState().images.filters)
  store.dispatch(filtersOpenSet(true))
  store.dispatch(filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: 3 }))
  // The second closing must not replace the saved filters with the empty ones of the closed panel.
  for (const isOpen of [false, false]) store.dispatch(filtersOpenSet(isOpen))
  expect(filters()).toEqual([])

  show('b')
  store.dispatch(projectActivated({ id: 'q' }))
  store.dispatch(projectActivated({ id: 'p' }))
  store.dispatch(viewRestored(savedView(left() as OpenProject)))
  expect(filters()).toEqual([])
  store.dispatch(filtersOpenSet(true))
  expect(filters()).toEqual(['SHOW_BY_RATING'])
})
