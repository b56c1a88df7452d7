import { beforeEach, expect, test, vi } from 'vitest'
import { storeWith } from '../../../test/smallProject.ts'
import { imageAttributesUpdated } from '../../images/images.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import type { LoadedImage } from '../../pictures/model/view.ts'
import { drawn } from '../state.ts'
import { findingsWhileViewedWorkflow, imageViewedWorkflow } from './imageViewed.ts'

const report = vi.hoisted(() => vi.fn())
const preview = { width: 1500, height: 1000 }
vi.mock('../../pictures/stage.ts', () => ({
  previews: { getAny: () => ({ bitmap: preview }), hasStyleOf: () => false }, // the real ones decode pictures
}))
vi.mock(import('../../core/analytics.ts'), async original => ({ ...(await original()), trackAnalyticsEvent: report }))

beforeEach(() => report.mockClear())

test('a photograph is reported as viewed once, as soon as more than its thumbnail is there', () => {
  const store = storeWith({ a: {}, b: {} })
  imageViewedWorkflow(store)
  const size = { width: 6000, height: 4000 }
  const show = (imageId: string, type: LoadedImage['type']) =>
    store.dispatch(
      drawn({ loadedAsset: { imageId, type, size, storedSize: size, rotation: 0, awaitsBetter: type === 'thumb' } }),
    )
  const goTo = (value: string) =>
    store.dispatch(setActiveImageId({ value, trigger: 'key_press', navigationType: 'next_prev' }))
  goTo('b')
  goTo('a')
  show('a', 'thumb')
  expect(report).not.toHaveBeenCalled()
  show('a', 'preview')
  show('a', 'full')
  expect(report.mock.calls.map(([, view]) => view)).toEqual([
    {
      imageId: 'a',
      trigger: 'key_press',
      navigationType: 'next_prev',
      preview,
      intervals: [expect.any(Number), expect.any(Number)],
      styleId: null,
    },
  ])
  const [build, view] = report.mock.lastCall! // it is built a turn later
  expect(build(store.getState(), view).data).toMatchObject({ image_id: 'a' })
  goTo('b')
  expect(build(store.getState(), view)).toBeUndefined()
})

test('findings of the engine are reported only for the photograph on the screen', () => {
  const store = storeWith({ a: { status: 1 }, b: { status: 1 } })
  findingsWhileViewedWorkflow(store)
  const show = (value: string) =>
    store.dispatch(setActiveImageId({ value, trigger: 'key_press', navigationType: 'next_prev' }))
  const find = (id: string, sceneId: string | undefined) =>
    store.dispatch(imageAttributesUpdated([{ id, attributesToUpdate: { sceneId } }]))
  show('a')
  find('b', 's')
  show('b')
  find('b', undefined)
  expect(report).not.toHaveBeenCalled()
  find('b', 's')
  expect(report).toHaveBeenCalledOnce()
})
