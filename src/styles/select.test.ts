import { expect, test } from 'vitest'
import { storeWith } from '../../test/smallProject.ts'
import { setActiveImageId } from '../images/viewer.ts'
import { selectActiveImageStyleId, selectStyleIdForImage } from './select.ts'
import { noPresetId, preEditActions } from './state.ts'

test('a RAW photograph takes its own style, else that of its project; the pointer tries one on any', () => {
  const { dispatch, getState } = storeWith({ raw: {}, own: {}, plain: {}, jpeg: { file_types: ['JPG'] } })
  const projectId = 'p'
  dispatch(preEditActions.seedAppliedPresets({ projectId, presetIds: ['warm', 'cold'] }))
  dispatch(preEditActions.setActivePreset({ projectId, assetId: 'own', styleId: 'cold' }))
  dispatch(preEditActions.setActivePreset({ projectId, assetId: 'plain', styleId: noPresetId }))
  const styles = () => ['raw', 'own', 'plain', 'jpeg'].map(id => selectStyleIdForImage(getState(), id))
  expect(styles()).toEqual(['warm', 'cold', noPresetId, noPresetId])

  const active = () => selectActiveImageStyleId(getState())
  dispatch(setActiveImageId({ value: 'jpeg', trigger: 'click', navigationType: 'adhoc' }))
  expect(active()).toBeUndefined()
  dispatch(preEditActions.setHoveredStyleId('cold'))
  expect(active()).toBe('cold')
  dispatch(preEditActions.setEnabled(false))
  expect([active(), ...styles()]).toEqual(Array(5).fill(undefined))
})
