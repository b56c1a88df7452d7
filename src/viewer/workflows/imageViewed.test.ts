import { expect, test, vi } from 'vitest'
import { configureAppStore } from '../../app/store.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import { drawn, type LoadedPicture } from '../state.ts'
import { imageViewedWorkflow } from './imageViewed.ts'

const report = vi.hoisted(() => vi.fn())
vi.mock(import('../../core/analytics.ts'), async original => ({ ...(await original()), trackAnalyticsEvent: report }))

test('a photograph counts as viewed once, when more than its thumbnail is there', () => {
  const store = configureAppStore()
  imageViewedWorkflow(store)
  const size = { width: 6000, height: 4000 }
  const show = (imageId: string, type: LoadedPicture['type']) =>
    store.dispatch(drawn({ loadedAsset: { imageId, type, size, storedSize: size, awaitsBetter: type === 'thumb' } }))
  store.dispatch(setActiveImageId({ value: 'a', trigger: 'key_press', navigationType: 'next_prev' }))
  show('a', 'thumb')
  expect(report).not.toHaveBeenCalled()
  show('a', 'preview')
  show('a', 'full')
  expect(report.mock.calls.map(([, view]) => view)).toEqual([
    {
      trigger: 'key_press',
      navigationType: 'next_prev',
      preview: size,
      intervals: [expect.any(Number), expect.any(Number)],
    },
  ])
})
