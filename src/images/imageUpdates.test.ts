/*
 * Drives the queue that gathers image changes and hands them to a callback, here a mock that shows
 * when they come out and in what form. Queued changes wait for the fake clock or for flush, while
 * the other calls change what is waiting or how long it waits.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createImageUpdates } from './imageUpdates.ts'
import type { Asset, ImageUpdate } from './model/image.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const change = (id: string, attributesToUpdate: Partial<Asset>): ImageUpdate => ({ id, attributesToUpdate })

test('changes of one image add up and reach the store together, two and a half seconds later', () => {
  const apply = vi.fn()
  const updates = createImageUpdates(apply)
  updates.queue(change('a', { focusScore: 3, sceneId: 's' }))
  updates.queue(change('b', { sceneId: 's' }))
  updates.queue(change('a', { focusScore: 5, status: 7, sceneId: 't' }))
  // The later scene replaces the earlier one, so a now counts for t and no longer for s.
  expect([[...updates.pendingOfScene('s')], [...updates.pendingOfScene('t')]]).toEqual([['b'], ['a']])
  vi.advanceTimersByTime(2499)
  expect(apply).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(apply.mock.calls).toEqual([
    [[change('a', { focusScore: 5, sceneId: 't', status: 7 }), change('b', { sceneId: 's' })]],
  ])
  vi.advanceTimersByTime(20_000)
  expect(apply).toHaveBeenCalledTimes(1)
})

test('changes wait while the photographer moves fast, but not for ever', () => {
  const apply = vi.fn()
  const updates = createImageUpdates(apply)
  updates.queue(change('a', { status: 1 }))
  // The 33 rounds of 300 ms make 9900 ms. Each round asks for another 500 ms before the last wait
  // has run out, so there is no gap in which the changes could be applied.
  for (let passed = 0; passed < 9900; passed += 300) {
    updates.markFastNavigation(500)
    updates.markFastNavigation(250) // scrolling meanwhile does not shorten the wait
    vi.advanceTimersByTime(300)
  }
  expect(apply).not.toHaveBeenCalled()
  updates.markFastNavigation(500)
  // This reaches 10,000 ms since the change was queued, and it is applied although the last mark
  // has 400 ms left.
  vi.advanceTimersByTime(100)
  expect(apply).toHaveBeenCalledTimes(1)
})

test('waiting changes do not override what is shown at once', () => {
  const apply = vi.fn()
  const updates = createImageUpdates(apply)
  updates.queue(change('a', { resolutionKey: 1, status: 3 }))
  // Both changes of a come out as one. The waiting resolutionKey turns from 1 into 2, so the later
  // flush cannot bring the old value back, while status 3 keeps waiting.
  updates.applyNow([change('a', { resolutionKey: 2 }), change('a', { previewGeneratedAt: 9 })])
  updates.flush()
  expect(apply.mock.calls.flat(2)).toEqual([
    change('a', { resolutionKey: 2, previewGeneratedAt: 9 }),
    change('a', { resolutionKey: 2, status: 3 }),
  ])
})

test('a decision drops waiting values of the same field', () => {
  const apply = vi.fn()
  const updates = createImageUpdates(apply)
  updates.queue(change('a', { rating: null, status: 3 }))
  updates.queue(change('b', { rating: null }))
  updates.forget('a', ['rating'])
  // The rating was all that waited for b, so no empty change of b may reach the callback.
  updates.forget('b', ['rating'])
  updates.flush()
  expect(apply).toHaveBeenCalledExactlyOnceWith([change('a', { status: 3 })])
})
