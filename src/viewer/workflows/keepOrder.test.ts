import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storeWith } from '../../../test/smallProject.ts'
import { selectDisplayedImageIds } from '../../filters/select.ts'
import { undo } from '../../images/history.ts'
import { imageAttributesUpdated, imagesMetadataChanged, setSortOption } from '../../images/images.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import { keepOrderWorkflow } from './keepOrder.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  ['until the photographer leaves it', (go: (id: string) => void) => go('d')],
  ['until it is sorted again', (_: unknown, sort: () => void) => sort()],
])('a scene that is ranked while the photographer looks through it keeps its order %s', (_, leave) => {
  const store = storeWith({ a: {}, b: {}, c: {}, d: {}, e: {} })
  keepOrderWorkflow(store)
  const go = (value: string) =>
    store.dispatch(setActiveImageId({ value, trigger: 'key_press', navigationType: 'next_prev' }))
  const shown = () => selectDisplayedImageIds(store.getState()).join('')
  go('b')
  store.dispatch(imagesMetadataChanged({ update: [{ id: 'b', rating: 3 }] }))
  const ranks = { a: 2, b: 1, c: 0, d: 1, e: 0 }
  store.dispatch(
    imageAttributesUpdated(
      Object.entries(ranks).map(([id, sceneRank]) => ({
        id,
        attributesToUpdate: { sceneId: id < 'd' ? '1' : '2', sceneRank },
      })),
    ),
  )
  expect(shown()).toBe('abced')
  go('c')
  vi.advanceTimersByTime(1000)
  expect(shown()).toBe('abced')
  store.dispatch(undo())
  expect(shown(), 'undoing a rating does not sort it either').toBe('abced')
  leave(go, () => {
    store.dispatch(setSortOption('captureTime'))
    store.dispatch(setSortOption('sceneRank'))
  })
  vi.advanceTimersByTime(1000)
  expect(shown()).toBe('cbaed')
})
