/*
 * Runs the task listeners against the real application store and checks which actions are recorded
 * as completed tasks. Each case resets the checklist, dispatches its actions and reads the slice.
 * The store and its flags are shared by all tests here, so their order matters.
 */
import { expect, test, vi } from 'vitest'
import { appStore } from '../../app/store.ts'
import { flagsChanged } from '../../core/surroundings.ts'
import { imagesMetadataChanged } from '../../images/images.ts'
import { setActiveImageId, setZoomActive, setZoomState } from '../../images/viewer.ts'
import { showModal } from '../../ui/modal/state.ts'
import { checklistActions, selectRemainingTaskCount } from './state.ts'
import { checklistTaskListener } from './workflow.ts'

// Just `trackAnalyticsEvent` is replaced; the rest of the module keeps its real behaviour.
vi.mock('../../core/analytics.ts', async original => ({ ...(await original<object>()), trackAnalyticsEvent: vi.fn() }))
const { dispatch, getState } = appStore
// The listeners are registered once for all tests. Registering them in each test would add further
// copies to the same store.
checklistTaskListener(appStore)

const move = (trigger: string, navigationType: 'next_prev' | 'between_scenes' | 'auto_advance') =>
  setActiveImageId({ value: 'a', trigger, navigationType })
const done = () => Object.keys(getState().onboardingChecklist.completedAt)
/**
 * The reset also closes the video, so nothing carries over from the previous case. The result is
 * read right after the last dispatch, which relies on the listeners dispatching their own actions
 * synchronously.
 */
const tasksAfter = (...actions: Parameters<typeof dispatch>[0][]) => {
  dispatch(checklistActions.checklistReset())
  for (const action of actions) dispatch(action)
  return done()
}

test('no tasks are recorded unless the checklist is enabled', () => {
  expect(tasksAfter(move('key_press', 'next_prev'))).toEqual([])
  // The flag stays enabled after this test, and the tests below need it to record anything.
  dispatch(flagsChanged({ onboardingChecklist: { enabled: true } }))
})

// The zoom cases dispatch two actions because the zoom action does not say what is zoomed to;
// `taskDoneBy` reads that from the state set just before.
test.each([
  ['an arrow key', [move('key_press', 'next_prev')], ['changePhoto']],
  ['an arrow key that moves to another scene', [move('key_press', 'between_scenes')], ['changeScene']],
  ['a click', [move('click', 'next_prev')], []],
  ['the automatic move after a rating', [move('key_press', 'auto_advance')], []],
  ['a digit', [imagesMetadataChanged({ update: [], trigger: 'key_press' })], ['rateWithShortcut']],
  ['a star that was clicked', [imagesMetadataChanged({ update: [], trigger: 'click' })], []],
  [
    'zooming to a face',
    [setZoomState({ type: 'face', faceId: 'f' }), setZoomActive(true, 'key_press')],
    ['zoomToKeySubject'],
  ],
  ['zooming to a point', [setZoomState({ type: 'manual', x: 0, y: 0 }), setZoomActive(true, 'key_press')], []],
  ['the ship menu', [showModal({ type: 'ship', trigger: 'toolbar' })], ['shipAndEdit']],
  ['a link that opens the ship dialog', [showModal({ type: 'ship', trigger: 'deep_link' })], []],
])('%s', (_, actions, expected) => expect(tasksAfter(...actions)).toEqual(expected))

test('completing the last task shows the video, but progress from another machine does not', () => {
  const others = { changePhoto: '2026-01-01', changeScene: '2026-01-01', zoomToKeySubject: '2026-01-01' }
  const all = { ...others, rateWithShortcut: '2026-01-01', shipAndEdit: '2026-01-01' }
  // All five tasks arrive at once and the count falls to 0, but no `taskCompleted` action was
  // dispatched, so the video stays closed.
  tasksAfter(checklistActions.cloudProgressReceived(all))
  expect([selectRemainingTaskCount(getState()), getState().onboardingChecklist.videoOpen]).toEqual([0, false])
  // Three tasks come from the other machine and the ship dialog adds a fourth. One is left, so the
  // video must wait for the rating below.
  tasksAfter(checklistActions.cloudProgressReceived(others), showModal({ type: 'ship', trigger: 'toolbar' }))
  expect(getState().onboardingChecklist.videoOpen).toBe(false)
  dispatch(imagesMetadataChanged({ update: [], trigger: 'key_press' }))
  expect(getState().onboardingChecklist.videoOpen).toBe(true)
})
