import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { configureAppStore } from '../app/store.ts'
import { fetchAccountsSuccess } from '../clients/signIn/state.ts'
import { bootstrapCompleted, projectActivated, requestLogout } from '../core/actions.ts'
import { listeners } from '../core/listeners.ts'
import { flagsChanged } from '../core/surroundings.ts'
import type { Project } from '../projects/model/project.ts'
import { projectCreated } from '../projects/state.ts'
import { profilesActions } from './profilesState.ts'
import { preEditActions } from './state.ts'
import { stylesWorkflow } from './workflows.ts'

const styles = [
  { id: 'mine', name: 'Mine', preset_type: 'colour', model_id: 'm1', created_at: '2026' },
  { id: 'natural', name: 'Orvelle Natural', preset_type: 'colour', model_id: null, created_at: '2026' },
  { id: 'mono', name: 'Orvelle Monochrome', preset_type: 'bw', model_id: null, created_at: '2026' },
]
const patches: unknown[] = []
/** The styles that the engine keeps for the shoot "kept". */
let kept: { images: Record<string, string>; [styles: string]: unknown } = { images: {} }

beforeAll(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', async (address: string, { method, body }: RequestInit) => {
    const { pathname } = new URL(address)
    if (method === 'PATCH') patches.push([pathname, JSON.parse(body as string).data.attributes])
    if (method === 'PATCH' && pathname === '/projects/kept')
      kept = { images: kept.images, ...JSON.parse(body as string).data.attributes }
    if (pathname === '/assets/style')
      for (const { id, attributes } of JSON.parse(body as string).data) kept.images[id] = attributes.style.style_id
    if (pathname === '/projects/kept/styles') return Response.json(kept)
    return Response.json(address.includes('/edit/style') ? styles : {})
  })
})
afterAll(() => void vi.useRealTimers())

const start = async () => {
  listeners.clearListeners()
  const store = configureAppStore()
  stylesWorkflow(store)
  store.dispatch(flagsChanged({ prototypePreEditPanel: { enabled: true } }))
  const signIn = async () => {
    store.dispatch(fetchAccountsSuccess([{ id: 'a' }]))
    store.dispatch(bootstrapCompleted())
    await vi.waitFor(() => expect(Object.values(store.getState().quorrinApi.queries)[0]?.status).toBe('fulfilled'))
  }
  await signIn()
  return { ...store, signIn }
}

test('a project starts with the styles used last, and the engine prepares them', async () => {
  const { dispatch, getState } = await start()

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

  const next = (id: string) => {
    dispatch(projectCreated({ project: { id } as Project }))
    return getState().preEdit.activeStyleIdByProject[id]
  }
  dispatch(preEditActions.applyPresetToAll({ projectId: 'new', styleId: 'no-preset', imageIds: [] }))
  expect(next('after one without'), 'an earlier one was shipped in a preset').toBe('no-preset')
  dispatch(profilesActions.addCompletedEdit({ ...edit, projectId: 'new', date: '2026-03-01', profileId: 'mine' }))
  expect(next('after one that was shipped in one')).toBe('mine')
})

test('after signing out and in again, each photograph has its preset, including the latest choice', async () => {
  const { dispatch, getState, signIn } = await start()
  const projectId = 'kept'
  const open = () => dispatch(projectActivated({ id: projectId }))
  const chosen = () => {
    const { appliedPresetIdsByProject, activeStyleIdByProject, assetStylesByProject } = getState().preEdit
    return [appliedPresetIdsByProject, activeStyleIdByProject, assetStylesByProject].map(map => map[projectId])
  }
  open()
  await vi.advanceTimersByTimeAsync(1000)
  dispatch(preEditActions.addToApplied({ projectId, styleId: 'mine' }))
  dispatch(preEditActions.applyPresetToAll({ projectId, styleId: 'mine', imageIds: [] }))
  dispatch(preEditActions.setActivePreset({ projectId, assetId: 'i1', styleId: 'mono' }))
  dispatch(preEditActions.toggleNoPreset({ projectId, assetId: 'i2', projectDefaultPresetId: 'mine' }))
  const before = chosen()
  expect(before).toEqual([['natural', 'mono', 'mine'], 'mine', { i1: { i1: 'mono' }, i2: { i2: 'no-preset' } }])

  dispatch(requestLogout())
  expect(chosen()).toEqual([undefined, undefined, undefined])
  await vi.advanceTimersByTimeAsync(1000)
  await signIn()
  open()
  await vi.advanceTimersByTimeAsync(1000)
  expect(chosen()).toEqual(before)
})
