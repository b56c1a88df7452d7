/*
 * Checks that events wait for the start of the session and then go out in the order of their
 * reports, using the shared queue of the module.
 */
import { expect, test } from 'vitest'
import { analytics, sendBuiltAnalyticsEvent, trackAnalyticsEvent } from './analytics.ts'
import type { RootState } from './store.ts'

test('events go out after the start of the session, in order, with the route and the state of their moment', async () => {
  const published: string[] = []
  let state = { surroundings: { route: '/projects' } } as RootState
  analytics.getState = () => state
  analytics.connect({
    publishEvent: ({ topic, data }, route) => published.push(`${topic} ${data?.seen ?? ''} ${route}`),
  })

  trackAnalyticsEvent({ topic: 'window_focused' })
  // The fault is caught and this event dropped, so three events arrive in the end and not four.
  trackAnalyticsEvent(() => {
    throw new Error('a fault in a builder')
  })
  trackAnalyticsEvent(
    ({ surroundings }, more: string) => ({ topic: 'quorrin_x', data: { seen: surroundings.route + more } }),
    '!',
  )
  // The timers haven't run yet, so the builder sees the grid, while the route noted at its call is
  // still `/projects`.
  state = { surroundings: { route: '/project/grid' } } as RootState
  await new Promise(resolve => setTimeout(resolve)) // after the timers of the events
  expect(published).toEqual([])

  await sendBuiltAnalyticsEvent({ topic: 'tessary_app_session_started' })
  // The waiting events follow in later promise callbacks, hence the polling.
  await expect.poll(() => published).toHaveLength(3)
  expect(published).toEqual([
    'tessary_app_session_started  /project/grid',
    'tessary_window_focused  /projects',
    'quorrin_x /project/grid! /projects',
  ])
})
