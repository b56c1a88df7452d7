import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { nilStyleId } from '../../../platform/engine/contract.ts'
import { configureAppStore } from '../../app/store.ts'
import { flagsChanged } from '../../core/surroundings.ts'
import type { ProjectStyles } from '../select.ts'
import { noPresetId, preEditActions } from '../state.ts'
import { perAssetStyleSyncListener, projectStylesSyncListener } from './sync.ts'

beforeAll(() => void vi.useFakeTimers())
afterAll(() => void vi.useRealTimers())
beforeEach(() => vi.clearAllMocks())
vi.spyOn(console, 'error').mockReturnValue()

let styles: ProjectStyles | undefined
const stylesOf = vi.fn(() => styles)
const sendProject = vi.fn(async () => ({ data: {} }))
const sendImages = vi.fn(
  async (_: readonly unknown[]): Promise<{ data: { skipped: string[] } } | { error: { data: string } }> => ({
    data: { skipped: [] },
  }),
)
projectStylesSyncListener(stylesOf, sendProject)
perAssetStyleSyncListener((_, styleId) => `model of ${styleId}`, sendImages)
const { addToApplied, setActivePreset, applyPresetToAll } = preEditActions

test('the styles of a project are sent once they are known; retries stop after a minute', async () => {
  const { dispatch } = configureAppStore()
  dispatch(addToApplied({ projectId: 'p', styleId: 'a' }))
  await vi.advanceTimersByTimeAsync(100_000)
  expect([stylesOf.mock.calls.length, sendProject.mock.calls.length]).toEqual([13, 0])

  dispatch(addToApplied({ projectId: 'p', styleId: 'b' }))
  styles = { warm_styles: [{ style_id: 'a' }] }
  dispatch(addToApplied({ projectId: 'p', styleId: 'c' }))
  await vi.advanceTimersByTimeAsync(1000)
  expect(sendProject.mock.calls).toEqual([['p', styles]])
})

test('a burst of changes makes one request, which is repeated until it succeeds', async () => {
  const { dispatch } = configureAppStore()
  dispatch(flagsChanged({ prototypePreEditPanel: { enabled: true } }))
  sendImages.mockResolvedValueOnce({ error: { data: 'busy' } })
  dispatch(setActivePreset({ projectId: 'p', assetId: 'a', styleId: 'x' }))
  dispatch(setActivePreset({ projectId: 'p', assetId: 'b', styleId: noPresetId, selectedAssetIds: ['b', 'c'] }))
  await vi.advanceTimersByTimeAsync(1000)
  await vi.advanceTimersByTimeAsync(5000)
  const expected = [
    { assetId: 'a', style: { style_id: 'x', model_id: 'model of x' } },
    { assetId: 'b', style: { style_id: nilStyleId } },
    { assetId: 'c', style: { style_id: nilStyleId } },
  ]
  expect(sendImages.mock.calls).toEqual([[expected], [expected]])

  dispatch(applyPresetToAll({ projectId: 'p', styleId: 'y', imageIds: ['a', 'other'] }))
  await vi.advanceTimersByTimeAsync(1000)
  expect(sendImages).toHaveBeenLastCalledWith([{ assetId: 'a', style: null }])

  sendImages.mockClear()
  const many = Array.from({ length: 2500 }, (_, at) => `image ${at}`)
  dispatch(setActivePreset({ projectId: 'p', assetId: 'a', styleId: 'x', selectedAssetIds: many }))
  await vi.advanceTimersByTimeAsync(1000)
  expect(sendImages.mock.calls.map(([styles]) => styles.length)).toEqual([1000, 1000, 500])
})
