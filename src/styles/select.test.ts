/*
 * Checks which style a photograph ends up with, first as an id and then on the object that is
 * handed on for drawing. The tests change the store through actions, so they also cover when the
 * reducer clears the hovered style that the selectors read.
 */
import { expect, test } from 'vitest'
import { storeWith } from '../../test/smallProject.ts'
import { selectImage } from '../images/select.ts'
import { setActiveImageId } from '../images/viewer.ts'
import { selectActiveImageStyleId, selectAddStyleForLargePicture, selectStyleIdForImage } from './select.ts'
import { noPresetId, preEditActions } from './state.ts'

test('a RAW photograph takes its own style, else that of its project; hovering tries a style on any photograph', () => {
  const { dispatch, getState } = storeWith({ raw: {}, own: {}, plain: {}, jpeg: { file_types: ['JPG'] } })
  const projectId = 'p'
  dispatch(preEditActions.seedAppliedPresets({ projectId, presetIds: ['warm', 'cold'] }))
  dispatch(preEditActions.setActivePreset({ projectId, assetId: 'own', styleId: 'cold' }))
  dispatch(preEditActions.setActivePreset({ projectId, assetId: 'plain', styleId: noPresetId }))
  const styles = () => ['raw', 'own', 'plain', 'jpeg'].map(id => selectStyleIdForImage(getState(), id))
  // `plain` has `noPresetId` as its own entry, which beats the project's `warm`, whereas `raw` has
  // no entry and falls back to it. The JPEG gets `noPresetId` before any chosen style is looked
  // up.
  expect(styles()).toEqual(['warm', 'cold', noPresetId, noPresetId])

  const active = () => selectActiveImageStyleId(getState())
  dispatch(setActiveImageId({ value: 'jpeg', trigger: 'click', navigationType: 'adhoc' }))
  // For the active image `noPresetId` is turned into undefined, unlike in the list above.
  expect(active()).toBeUndefined()
  dispatch(preEditActions.setHoveredStyleId('cold'))
  expect(active()).toBe('cold')
  dispatch(preEditActions.setEnabled(false))
  expect([active(), ...styles()]).toEqual(Array(5).fill(undefined))
})

test('a preset is tried on one photograph until the photograph or its preset changes', () => {
  // Without the flag no picture gets a style, hovered or not.
  const { dispatch, getState } = storeWith({ a: {}, b: {} }, { flags: { prototypePreEditPanel: { enabled: true } } })
  const projectId = 'p'
  const look = (id: string) =>
    dispatch(setActiveImageId({ value: id, trigger: 'key_press', navigationType: 'next_prev' }))
  const drawn = () =>
    ['a', 'b'].map(id => selectAddStyleForLargePicture(getState())(selectImage(getState(), id)!).styleId)
  look('a')
  dispatch(preEditActions.setHoveredStyleId('grey'))
  expect(drawn()).toEqual(['grey', undefined]) // a key press draws the next one before the store knows it
  // If the hover outlived the move, `b` would now be drawn in `grey`.
  look('b')
  expect(drawn()).toEqual([undefined, undefined])

  for (const chosen of [
    preEditActions.setActivePreset({ projectId, assetId: 'b', styleId: 'warm' }),
    preEditActions.toggleNoPreset({ projectId, assetId: 'b', projectDefaultPresetId: noPresetId }),
    preEditActions.applyPresetToAll({ projectId, styleId: noPresetId, imageIds: ['b'] }),
  ]) {
    // The hover is set again in each pass, since the action of the pass before has cleared it.
    dispatch(preEditActions.setHoveredStyleId('grey'))
    dispatch(chosen)
    expect(getState().preEdit.hoveredStyleId).toBeNull()
  }
})
