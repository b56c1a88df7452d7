/*
 * Runs the polling workflow with fake timers and a stubbed fetch whose answer the test can change.
 * Moving the clock four seconds brings one request, and the shared counter shows how many were
 * made.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { configureAppStore } from '../../app/store.ts'
import { bootstrapCompleted, requestLogout } from '../../core/actions.ts'
import { projectPollingWorkflow } from './polling.ts'

const engine = { projects: [{ id: 'p', attributes: { status: 1, available: true, asset_count: 3 } }], asked: 0 }

beforeAll(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', async () => {
    engine.asked++
    return Response.json({ data: engine.projects })
  })
})
afterAll(() => void vi.useRealTimers())

test('a folder that returns is noticed within seconds, until the user signs out', async () => {
  const { dispatch, getState } = configureAppStore()
  projectPollingWorkflow()
  dispatch(bootstrapCompleted())
  await vi.advanceTimersByTimeAsync(4000)
  const { projects } = getState().projects
  expect(projects).toMatchObject({ p: { available: true, assetCount: 3 } })
  await vi.advanceTimersByTimeAsync(4000)
  // The second answer equals what the store holds, so nothing is dispatched and the map stays the
  // same object.
  expect(getState().projects.projects).toBe(projects)

  engine.projects[0]!.attributes.available = false
  await vi.advanceTimersByTimeAsync(4000)
  expect(getState().projects.projects).toMatchObject({ p: { available: false } })
  dispatch(requestLogout())
  await vi.advanceTimersByTimeAsync(60_000)
  // The polls at 4, 8 and 12 seconds make three; the minute after sign-out adds none.
  expect(engine.asked).toBe(3)
})
