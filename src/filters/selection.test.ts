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

test('a selection is seen in the order of the view, as far as the filters let it', () => {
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

test('photographs keep their marks when others have come and gone meanwhile', () => {
  const { dispatch, getState } = storeWithSelected('c', ['c'])
  expect([...selectSelectedPositions(getState())]).toEqual([2])
  dispatch(imagesFetched({ projectId: 'p', images: smallDocument({ b: {}, c: {}, d: {}, e: {} }) }))
  expect([...selectSelectedPositions(getState())]).toEqual([1])
})

test.each([
  ['the next that was not selected becomes active', 'b', ['a', 'b'], ['c', 'd'], 'c'],
  ['or the first, when none follows', 'd', ['d', 'b'], ['a', 'c'], 'a'],
  ['none, when all are selected', 'a', ['a', 'b', 'c', 'd'], [], undefined],
])('the others instead: %s', (_, active, selection, others, next) => {
  const state = storeWithSelected(active, selection).getState()
  expect(selectInvertedSelectionIds(state)).toEqual(others)
  expect(selectInvertedSelectionActiveId(state)).toBe(next)
  expect(selectAreAllImagesSelected(state)).toBe(!others.length)
})
