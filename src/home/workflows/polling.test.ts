import { afterAll, beforeAll, expect, test, vi } from 'vitest'

const engine = { projects: [{ id: 'p', attributes: { status: 1, available: true, asset_count: 3 } }], asked: 0 }

beforeAll(() => {
  vi.useFakeTimers()
  vi.stubGlobal('Worker', EventTarget) // no picture is decoded here
  vi.stubGlobal('window', { tessaryApi: { environment: { quorrinPort: 0 } } })
  vi.stubGlobal('tessaryApi', { environment: { platform: 'windows' }, log: console })
  vi.stubGlobal('fetch', async () => {
    engine.asked++
    return Response.json({ data: engine.projects })
  })
})
afterAll(() => void vi.useRealTimers())

test('a folder that comes back shows within seconds, until the user signs out', async () => {
  const { bootstrapCompleted, requestLogout } = await import('../../core/actions.ts')
  const { configureAppStore } = await import('../../app/store.ts')
  const { projectPollingWorkflow } = await import('./polling.ts')
  const { dispatch, getState } = configureAppStore()
  projectPollingWorkflow()
  dispatch(bootstrapCompleted())
  await vi.advanceTimersByTimeAsync(4000)
  const { projects } = getState().projects
  expect(projects).toMatchObject({ p: { available: true, assetCount: 3 } })
  await vi.advanceTimersByTimeAsync(4000)
  expect(getState().projects.projects).toBe(projects)

  engine.projects[0]!.attributes.available = false
  await vi.advanceTimersByTimeAsync(4000)
  expect(getState().projects.projects).toMatchObject({ p: { available: false } })
  dispatch(requestLogout())
  await vi.advanceTimersByTimeAsync(60_000)
  expect(engine.asked).toBe(3)
})
