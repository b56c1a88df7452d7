/*
 * Follows the rendering toast and its analytics events through two renders: one that ends on the
 * screen, and one during which the route leaves the picture. The workflow runs on a small store
 * and the real toast queue, while event reporting is replaced by a mock.
 */
import { expect, test, vi } from 'vitest'
import { storeWith } from '../../../test/smallProject.ts'
import { routeChanged } from '../../core/surroundings.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import { preEditActions } from '../../styles/state.ts'
import { toastQueue } from '../../ui/toasts/toast.ts'
import { drawn } from '../state.ts'
import { preEditRenderToastWorkflow } from './preEditRenderToast.ts'

/**
 * Vitest lifts vi.mock above the imports, so the mock that its factory uses has to be hoisted as
 * well.
 */
const report = vi.hoisted(() => vi.fn())
vi.mock(import('../../core/analytics.ts'), async original => ({ ...(await original()), trackAnalyticsEvent: report }))

test('a toast shows while a photograph waits for its style, until the photographer leaves the view', async () => {
  const { dispatch, getState, subscribe } = storeWith({ a: {} })
  preEditRenderToastWorkflow({ dispatch, getState, subscribe } as never)
  const styledRenderPending = (is: boolean) => dispatch(drawn({ styledRenderPending: is }))
  const toasts = () => toastQueue.current().map(({ id }) => id)
  // Splicing empties the recorded calls, so each check sees only the events since the one before.
  const told = () => report.mock.calls.splice(0).map(([{ topic, data }]) => [topic.split('_').at(-1), data.style_id])

  dispatch(routeChanged('/project/loupe'))
  dispatch(setActiveImageId({ value: 'a', trigger: 'click', navigationType: 'adhoc' }))
  dispatch(preEditActions.setActivePreset({ projectId: 'p', assetId: 'a', styleId: 'warm' }))
  styledRenderPending(true)
  await expect.poll(toasts).toEqual(['pre-edit-styled-render'])
  styledRenderPending(false)
  expect([toasts(), told()]).toEqual([
    [],
    [
      ['started', 'warm'],
      ['completed', 'warm'],
    ],
  ])

  styledRenderPending(true)
  await expect.poll(toasts).toHaveLength(1)
  // Leaving forgets the start, so the return to a finished render reports no completion.
  dispatch(routeChanged('/projects'))
  styledRenderPending(false)
  dispatch(routeChanged('/project/loupe'))
  expect([toasts(), told()]).toEqual([[], [['started', 'warm']]])
})
