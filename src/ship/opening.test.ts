import { expect, test, vi } from 'vitest'
import { storeWith } from '../../test/smallProject.ts'
import { provideStore } from '../core/store.ts'
import { postOpenActions } from '../projects/postOpenActions.ts'
import { type Profile, styleQueries } from '../styles/profiles.ts'
import { profilesActions } from '../styles/profilesState.ts'
import { preEditActions } from '../styles/state.ts'
import { selectActiveModal } from '../ui/modal/state.ts'
import { shipManager } from './manager.ts'
import type { ShipTransactionSnapshot } from './model/operations.ts'
import { openShipForm, rememberShipForm } from './opening.ts'
import { shipFormValuesProjectSpecific, shipFormValuesStore } from './remembered.ts'
import { presetShipForm, shipWorkflow } from './workflows.ts'

shipWorkflow()
const profiles = ['new', 'requested', 'given'].map(id => ({ id, author: 'user', hasModel: true }) as Profile)
const projectId = 'p'

type Step =
  | 'a training ends'
  | 'a preset is requested'
  | 'the shoot gets a preset'
  | 'all photographs get a preset'
  | 'some photographs get a preset'
  | 'the form is closed'
test.each<[Step[], string]>([
  [['a training ends'], 'new'],
  [['a training ends', 'a preset is requested'], 'requested'],
  [['a preset is requested', 'a training ends'], 'requested'],
  [['a preset is requested', 'the form is closed', 'a training ends'], 'requested'],
  [['a preset is requested', 'the form is closed', 'the shoot gets a preset'], 'given'],
  [['a preset is requested', 'the form is closed', 'all photographs get a preset'], 'given'],
  [['a preset is requested', 'the form is closed', 'some photographs get a preset'], 'requested'],
  [['the shoot gets a preset', 'a preset is requested'], 'requested'],
  [['the shoot gets a preset', 'a training ends'], 'given'],
])('after %j, the form opens with the preset "%s"', (steps, expected) => {
  shipFormValuesProjectSpecific.set({})
  const store = storeWith({ a: {}, b: {}, c: {} }, { flags: { prototypePreEditPanel: { enabled: true } } })
  provideStore(store)
  const { dispatch, getState } = store
  dispatch(styleQueries.util.upsertQueryEntries([{ endpointName: 'getProfiles', arg: undefined, value: profiles }]))
  const give = (selectedAssetIds: string[]) =>
    dispatch(preEditActions.setActivePreset({ projectId, styleId: 'given', assetId: 'a', selectedAssetIds }))
  const take: Record<Step, () => unknown> = {
    'a training ends': () => dispatch(profilesActions.setOverrideNextShipEditWithProfile({ id: 'new' })),
    'a preset is requested': () => presetShipForm(projectId, profiles[1]!),
    'the shoot gets a preset': () =>
      dispatch(preEditActions.applyPresetToAll({ projectId, styleId: 'given', imageIds: [] })),
    'all photographs get a preset': () => give(['a', 'b', 'c']),
    'some photographs get a preset': () => give(['a', 'b']),
    'the form is closed': () => rememberShipForm(openShipForm(getState()).values, projectId),
  }
  for (const step of steps) take[step]()
  expect(openShipForm(getState()).values.edit.selectedProfiles).toMatchObject([{ id: expected }])
})

test.each([
  ['opens', 'no shoot'],
  ['opens', 'another shoot'],
  ['does not open', projectId],
])('the form with a requested preset %s while %s is shipped, and keeps how one edits', (expected, shipped) => {
  vi.useFakeTimers()
  const store = storeWith({ a: {} })
  provideStore(store)
  const ship = { projectId: shipped, operations: [{ status: 'inProgress' }] } as unknown as ShipTransactionSnapshot
  vi.spyOn(shipManager, 'getSnapshot').mockReturnValue(shipped === 'no shoot' ? undefined : ship)
  const preferences = { autoLevel: false, filmGrain: true, lensCorrection: false }
  shipFormValuesStore.set({ edit: { toggledOn: false, preferences } })
  postOpenActions.add(projectId, 'onAfterOpen', 'open-ship-modal', { trigger: 'test', profile: profiles[1] })
  postOpenActions.flush(projectId, 'onAfterOpen')
  vi.runAllTimers()
  expect(selectActiveModal(store.getState()) ? 'opens' : 'does not open').toBe(expected)
  expect(shipFormValuesStore.get().edit).toEqual({ toggledOn: true, preferences })
  vi.useRealTimers()
})
