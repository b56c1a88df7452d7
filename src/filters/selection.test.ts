import { expect, test } from 'vitest'
import { smallDocument, storeWith } from '../../test/smallProject.ts'
import { filterValueAdded, imagesFetched } from '../images/images.ts'
import { setActiveImageId } from '../images/viewer.ts'
import {
  selectAreAllImagesSelected,
  selectInvertedSelectionActiveId,
  selectInvertedSelectionIds,
  selectSelectedPositions,
  selectSelectedVisibleImages,
} from './selection.ts'

function storeWithSelected(value: string, selection: readonly string[]) {
  const store = storeWith({ a: {}, b: { rating: 3 }, c: { rating: 3 }, d: { rating: 3 } })
  store.dispatch(setActiveImageId({ value, selection, trigger: 'click', navigationType: 'adhoc' }))
  return store
}

test('the selection is in the order of the view, without images that the filters hide', () => {
  const { dispatch, getState } = storeWithSelected('d', ['d', 'gone', 'a'])
  const seen = () => [
    [...selectSelectedPositions(getState())],
    [...selectSelectedVisibleImages(getState())].map(i => i.id),
  ]
  expect(seen()).toEqual([
    [0, 3],
    ['a', 'd'],
  ])
  dispatch(filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: 3 }))
  expect(seen()).toEqual([[2], ['d']])
  expect(selectAreAllImagesSelected(getState())).toBe(false)
})

test('photographs stay marked as selected when others are added and removed', () => {
  const { dispatch, getState } = storeWithSelected('c', ['c'])
  expect([...selectSelectedPositions(getState())]).toEqual([2])
  dispatch(imagesFetched({ projectId: 'p', images: smallDocument({ b: {}, c: {}, d: {}, e: {} }) }))
  expect([...selectSelectedPositions(getState())]).toEqual([1])
})

test.each([
  ['activates the next image that was not selected', 'b', ['a', 'b'], ['c', 'd'], 'c'],
  ['activates the first image if none follows', 'd', ['d', 'b'], ['a', 'c'], 'a'],
  ['activates none if all were selected', 'a', ['a', 'b', 'c', 'd'], [], undefined],
])('inverting the selection %s', (_, active, selection, others, next) => {
  const state = storeWithSelected(active, selection).getState()
  expect(selectInvertedSelectionIds(state)).toEqual(others)
  expect(selectInvertedSelectionActiveId(state)).toBe(next)
  expect(selectAreAllImagesSelected(state)).toBe(!others.length)
})
