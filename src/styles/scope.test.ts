/*
 * Checks which photographs "apply to all" would reach and whether they already share the active
 * one's style. Each test builds its own store, dispatches actions and reads the scope back through
 * the selector. An active photograph has to be set, because without one `applied` is false
 * whatever the styles are.
 */
import { expect, test } from 'vitest'
import { storeWith } from '../../test/smallProject.ts'
import { filterValueAdded } from '../images/images.ts'
import { setActiveImageId } from '../images/viewer.ts'
import { selectPreEditScope } from './scope.ts'
import { selectAppliedPresetIds, selectStyleImageCounts } from './select.ts'
import { noPresetId, preEditActions } from './state.ts'

test('a style goes to all shown or all selected photographs, counting JPEGs', () => {
  const { dispatch, getState } = storeWith({ a: {}, b: {}, c: {}, jpeg: { file_types: ['JPG'] } })
  const projectId = 'p'
  dispatch(preEditActions.seedAppliedPresets({ projectId, presetIds: ['warm', 'cold'] }))
  dispatch(setActiveImageId({ value: 'a', trigger: 'click', navigationType: 'adhoc' }))
  const scope = () => selectPreEditScope(getState())
  const counts = () => Object.fromEntries(selectStyleImageCounts(getState()))
  expect(scope()).toEqual({ mode: 'project', ids: ['a', 'b', 'c', 'jpeg'], applied: true })
  expect(selectPreEditScope(getState())).toBe(scope()) // views that ask again do not redraw

  // `warm`, the first seeded preset, is the style of the project. One photograph with a different
  // style of its own is enough to make `applied` false. The JPEG is counted under `warm`, hence 3.
  dispatch(preEditActions.setActivePreset({ projectId, assetId: 'b', styleId: 'cold' }))
  expect([scope().applied, counts()]).toEqual([false, { cold: 1, warm: 3 }])
  dispatch(preEditActions.applyPresetToAll({ projectId, styleId: noPresetId, imageIds: scope().ids }))
  expect([scope().applied, counts()]).toEqual([true, { [noPresetId]: 4 }])
  expect(selectAppliedPresetIds(getState(), projectId)).toEqual(['warm', 'cold'])
})

test('selected photographs that a filter hides keep their style', () => {
  const { dispatch, getState } = storeWith({ a: {}, b: { rating: 3 }, c: { rating: 3 }, d: {} })
  dispatch(setActiveImageId({ value: 'b', selection: ['a', 'b', 'c'], trigger: 'click', navigationType: 'adhoc' }))
  expect(selectPreEditScope(getState())).toMatchObject({ mode: 'selection', ids: ['a', 'b', 'c'] })
  // This hides `a` and `d`. Two of the three selected photographs remain, fewer than the four in
  // the project, so the mode stays `selection`.
  dispatch(filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: 3 }))
  expect(selectPreEditScope(getState())).toMatchObject({ mode: 'selection', ids: ['b', 'c'] })
})
