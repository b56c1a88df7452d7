/*
 * Drives the viewer's prompts through a small store and fake timers, and reads the prompt on show
 * from the shared prompt manager. The workflow is started once for both tests, so the second
 * begins with the store and the counters that the first has left.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storeWith } from '../../../test/smallProject.ts'
import type { Face } from '../../assessments/model/faces.ts'
import { setImageFaces } from '../../assessments/state.ts'
import { routeChanged } from '../../core/surroundings.ts'
import { getPromptManager } from '../../guidance/promptManager.ts'
import { setActiveImageId, setZoomActive, setZoomState } from '../../images/viewer.ts'
import { viewerPromptsWorkflow } from './prompts.ts'

vi.mock('../../core/analytics.ts', async original => ({ ...(await original<object>()), trackAnalyticsEvent: vi.fn() }))
vi.mock('../firstArrow.ts', () => ({ isFirstAppRun: () => false }))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  getPromptManager().reset()
  vi.useRealTimers()
})

const { dispatch, getState, subscribe } = storeWith({ a: {}, b: {} })
viewerPromptsWorkflow({ dispatch, getState, subscribe } as never)
const shown = () => getPromptManager().getSnapshot()?.type
const look = (value: string) => dispatch(setActiveImageId({ value, trigger: 'click', navigationType: 'adhoc' }))
const face = (id: string) => ({ id, x: 0, y: 0, width: 0.1, height: 0.1, isBackground: false }) as Face
const findFaces = (imageId: string) => dispatch(setImageFaces({ imageId, faces: [face('1'), face('2')] }))

test('after several manual zooms, a prompt explains the key that zooms to the face, until that key has been used', () => {
  dispatch(routeChanged('/project/loupe'))
  look('a')
  for (let zooms = 1; zooms <= 5; zooms++) {
    // In these rounds the delay ends with 0 to 4 manual zooms counted, one short of enough even in
    // the last.
    findFaces('a')
    vi.advanceTimersByTime(1500)
    expect(shown()).toBeUndefined()
    // Without faces the observed value falls back to null, so the next findFaces counts as a
    // change and asks for the prompt again.
    dispatch(setImageFaces(null))
    dispatch(setZoomActive(true))
    dispatch(setZoomActive(false))
  }
  dispatch(routeChanged('/project/grid'))
  findFaces('a')
  vi.advanceTimersByTime(1500)
  expect(shown()).toBeUndefined() // no face is visible in the grid
  dispatch(routeChanged('/project/loupe'))
  vi.advanceTimersByTime(1499)
  expect(shown()).toBeUndefined()
  vi.advanceTimersByTime(1)
  expect(shown()).toBe('zoom-to-face')

  dispatch(setZoomState({ type: 'face', faceId: '1' }))
  dispatch(setZoomActive(true))
  expect(shown()).toBeUndefined()
  dispatch(setZoomActive(false))
  // Leaves the picture, so that the first route of the next test starts the ten minutes anew.
  dispatch(routeChanged('/projects'))
})

test('a prompt explains the keys between scenes ten minutes after a finished project was opened', () => {
  dispatch(routeChanged('/project/loupe'))
  vi.advanceTimersByTime(590_000)
  // The delay for b ends after 591.5 seconds, too early for the prompt.
  look('b')
  vi.advanceTimersByTime(5000)
  // Leaving clears the start time, so the 595 seconds so far do not count after the return.
  dispatch(routeChanged('/projects'))
  dispatch(routeChanged('/project/loupe'))
  vi.advanceTimersByTime(599_000)
  look('a')
  vi.advanceTimersByTime(900)
  expect(shown()).toBeUndefined()
  // The delay that began at 599 seconds ends at 600.5, just past the ten minutes.
  vi.advanceTimersByTime(600)
  expect(shown()).toBe('scene-navigation-shortcuts')
})
