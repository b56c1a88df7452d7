/*
 * Checks with fake timers how often the engine is asked for files while the pointer rests on
 * thumbnails of a selection.
 */
import { expect, test, vi } from 'vitest'
import { storeWith } from '../../test/smallProject.ts'
import { provideStore } from '../core/store.ts'
import { setActiveImageId } from '../images/viewer.ts'
import { expectDragOf } from './dragImagesOut.ts'

/**
 * Vitest moves vi.mock above the imports, so the mock function has to be hoisted too, or it would
 * not exist yet.
 */
const ask = vi.hoisted(() => vi.fn())
vi.mock('../clients/engine/files.ts', () => ({ getFilesByAssetList: ask }))

test('the files of thousands are not asked for wherever the pointer rests', async () => {
  vi.useFakeTimers()
  const store = storeWith({ a: {}, b: {} })
  provideStore(store)
  store.dispatch(setActiveImageId({ value: 'a', selection: ['a', 'b'], trigger: 'click', navigationType: 'adhoc' }))
  ask.mockImplementation(() => new Promise(answer => setTimeout(answer, 1000, { data: [] })))
  // The first pause is shorter than the mocked answer's 1000 ms, the others are longer.
  for (const pause of [500, 1500, 17_000]) {
    expectDragOf('a')
    await vi.advanceTimersByTimeAsync(pause)
    expectDragOf('b')
  }
  expect(ask).toHaveBeenCalledOnce()
  await vi.advanceTimersByTimeAsync(3000)
  expectDragOf('a') // they may have been renamed
  expect(ask).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})
