import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { Project } from '../projects/model/project.ts'

const styles = [
  { id: 'mine', name: 'Mine', preset_type: 'colour', model_id: 'm1', created_at: '2026' },
  { id: 'natural', name: 'Orvelle Natural', preset_type: 'colour', model_id: null, created_at: '2026' },
  { id: 'mono', name: 'Orvelle Monochrome', preset_type: 'bw', model_id: null, created_at: '2026' },
]
const patches: unknown[] = []

beforeAll(() => {
  vi.useFakeTimers()
  vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} })
  vi.stubGlobal('window', { tessaryApi: { environment: { quorrinPort: 0 } } })
  vi.stubGlobal('fetch', async (address: string, { method, body }: RequestInit) => {
    if (method === 'PATCH') patches.push([new URL(address).pathname, JSON.parse(body as string).data.attributes])
    return Response.json(address.includes('/edit/style') ? styles : {})
  })
})
afterAll(() => void vi.useRealTimers())

test('a project starts with the styles that were used last, and the engine keeps them ready', async () => {
  const { bootstrapCompleted, projectActivated } = await import('../core/actions.ts')
  const { fetchAccountsSuccess } = await import('../clients/signIn/state.ts')
  const { configureAppStore } = await import('../app/store.ts')
  const { flagsChanged } = await import('../core/surroundings.ts')
  const { projectCreated } = await import('../projects/state.ts')
  const { profilesActions } = await import('./profilesState.ts')
  const { preEditActions } = await import('./state.ts')
  const { stylesWorkflow } = await import('./workflows.ts')
  const store = configureAppStore()
  const { dispatch, getState } = store
  stylesWorkflow(store)
  dispatch(flagsChanged({ prototypePreEditPanel: { enabled: true } }))
  dispatch(fetchAccountsSuccess([{ id: 'a' }]))
  dispatch(bootstrapCompleted())
  await vi.waitFor(() => expect(Object.values(getState().quorrinApi.queries)[0]?.status).toBe('fulfilled'))

  const edit = { imageCount: 1, projectId: 'former' }
  dispatch(profilesActions.addCompletedEdit({ ...edit, date: '2026-02-01', profileId: 'mine' }))
  dispatch(profilesActions.addCompletedEdit({ ...edit, date: '2026-01-01', profileId: 'natural' }))
  dispatch(projectActivated({ id: 'p' }))
  await vi.advanceTimersByTimeAsync(1000)
  const warm_styles = [{ style_id: 'mine', model_id: 'm1' }, { style_id: 'mono' }]
  expect(patches).toEqual([['/projects/p', { warm_styles }]])

  dispatch(preEditActions.applyPresetToAll({ projectId: 'p', styleId: 'mono', imageIds: [] }))
  await vi.advanceTimersByTimeAsync(1000)
  expect(patches[1]).toEqual(['/projects/p', { warm_styles, primary_style: { style_id: 'mono' } }])

  dispatch(projectCreated({ project: { id: 'new' } as Project }))
  dispatch(projectActivated({ id: 'new' }))
  const { appliedPresetIdsByProject, activeStyleIdByProject } = getState().preEdit
  expect([appliedPresetIdsByProject.new, activeStyleIdByProject.new]).toEqual([['mono', 'mine'], 'mono'])
})
