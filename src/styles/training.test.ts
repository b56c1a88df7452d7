/*
 * Checks which way `startStyleCreation` takes for each mix of flags, history and training status.
 * The provided functions do no training but note their call in `done`, which the tests compare.
 * The first test must run first: it needs training to be missing, and then provides it for the
 * tests after it.
 */
import { beforeEach, expect, test } from 'vitest'
import { appStore } from '../app/store.ts'
import { flagsChanged } from '../core/surroundings.ts'
import { provideTabTypes } from '../projects/tabManager.ts'
import { hideModal, selectActiveModal } from '../ui/modal/state.ts'
import { profilesActions } from './profilesState.ts'
import { provideTraining, startStyleCreation } from './training.ts'

const { dispatch, getState } = appStore
/**
 * `getSnapshot` hands out this same object, so a test changes the status by writing to it.
 */
const apc = { currentStatus: 'idle' }
/**
 * The order of entries matters too: discovery has to start before the builder opens.
 */
const done: unknown[] = []
provideTabTypes({ 'draft-profile': { getEntityById: id => id, onOpen: () => done.push('builder') } })

test('nothing starts before training is provided', () => {
  startStyleCreation({ trigger: 'test' })
  expect(done).toEqual([])
  provideTraining({
    apc: {
      subscribe: () => () => {},
      getSnapshot: () => apc,
      startApc: ({ presetTypes }) => done.push(presetTypes),
      setMiniApcPillOpen: () => done.push('pill'),
    },
    startDiscovery: () => done.push('discovery'),
    countAvailableImages: () => 0,
  })
})

// Provided training and flags are not reset here, so each later test sets its own flags, history
// and status.
beforeEach(() => {
  done.length = 0
  // Both manual cases open the same tab, so none may be left over from the case before.
  dispatch({ type: 'tabBar/setState', payload: { tabs: [], activeTabId: null } })
  dispatch(hideModal())
})

const automatic = { automaticStyleCreation: { enabled: true } }
const withBw = { ...automatic, bwPresetTraining: { enabled: true } }

// The inner arrays in the last column are the `presetTypes` of one start. After an error the
// status is not 'idle', so another try starts without a question.
test.each([
  ['manual training without the automatic flag', {}, 'no', 'idle', false, ['discovery', 'builder']],
  ['manual training while others are made automatically', withBw, 'no', 'progress', true, ['discovery', 'builder']],
  ['first presets of both kinds', withBw, 'no', 'idle', false, [['colour', 'bw']]],
  ['colour only', automatic, 'yes', 'idle', false, [['colour']]],
  ['another try for both kinds', withBw, 'yes', 'errorInsufficientImages', false, [['colour', 'bw']]],
  ['no second run', withBw, 'yes', 'progress', false, ['pill']],
] as const)('%s', (_, flags, hasCreatedOne, currentStatus, forceManual, expected) => {
  dispatch(flagsChanged(flags))
  dispatch(profilesActions.setHasEverCreatedPersonalProfile(hasCreatedOne))
  apc.currentStatus = currentStatus
  startStyleCreation({ trigger: 'test', forceManual })
  expect(done).toEqual(expected)
})

test('a photographer with presets chooses which kind to add', () => {
  dispatch(flagsChanged(withBw))
  dispatch(profilesActions.setHasEverCreatedPersonalProfile('yes'))
  // Only 'idle', together with the black and white flag and an earlier preset, leads to the
  // question.
  apc.currentStatus = 'idle'
  startStyleCreation({ trigger: 'test' })
  expect(done).toEqual([])
  const question = selectActiveModal(getState())
  if (question?.type !== 'preset-type-selection') throw new Error('Nothing is asked')
  question.onSelect('bw')
  expect(done).toEqual([['bw']])
  expect(selectActiveModal(getState())).toBeUndefined()
})
