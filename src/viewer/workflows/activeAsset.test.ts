/*
 * Checks how activeAssetListener thins out its updates, with a fake clock in place of real
 * waiting. The listener is registered before the images are opened, and a mock stands in for the
 * request to the engine.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { configureAppStore } from '../../app/store.ts'
import { projectActivated } from '../../core/actions.ts'
import { imagesFetched } from '../../images/images.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import { activeAssetListener } from './activeAsset.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('the engine gets the first and the last active image of a quick series, and none of a project that was left', () => {
  const send = vi.fn()
  activeAssetListener(send)
  const { dispatch } = configureAppStore()
  const attributes = { file_types: ['JPG'], rating: 0, color: '' as const, tagged: false, hide: false, status: 1 }
  const data = Array.from('abcdefg', id => ({
    type: 'asset' as const,
    id,
    attributes: { ...attributes, path: `/${id}` },
  }))
  dispatch(projectActivated({ id: 'p' }))
  dispatch(imagesFetched({ projectId: 'p', images: { data } }))
  const goTo = (value: string) =>
    dispatch(setActiveImageId({ value, trigger: 'key_press', navigationType: 'next_prev' }))

  // The update for a goes out at once. Those for b, c and d fall into the pause, where each
  // replaces the one before, so only d is sent when it ends.
  for (const id of 'abcd') goTo(id)
  vi.advanceTimersByTime(1000)
  expect(send.mock.calls.flat()).toEqual([
    { projectId: 'p', assetId: 'a', windowAssetIds: ['b', 'c', 'd', 'e'], seq: 1 },
    { projectId: 'p', assetId: 'd', windowAssetIds: ['e', 'c', 'f', 'g'], seq: 2 },
  ])

  goTo('e')
  goTo('f')
  dispatch(projectActivated({ id: 'q' }))
  vi.advanceTimersByTime(1000)
  // The earlier two calls and the one for e. The update for f was still waiting when the project
  // changed, which cancelled it.
  expect(send).toHaveBeenCalledTimes(3)
})
