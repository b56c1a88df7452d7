/*
 * Runs a new queue on fake time for each test, so that expiry and deferred showing can be stepped
 * through exactly. The tests compare the contents on screen, in order.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createToastQueue, type ToastQueue, type ToastRequest } from './queue.ts'

let queue: ToastQueue
beforeEach(() => {
  vi.useFakeTimers()
  queue = createToastQueue()
})
afterEach(() => vi.useRealTimers())

const info = (content: string, options: Partial<ToastRequest> = {}): ToastRequest => ({
  type: 'info',
  content,
  ...options,
})
const shown = () => queue.current().map(({ content }) => content)
/**
 * Returns once the deferred callbacks have run, so the toasts are on screen. Tests that need a
 * waiting toast call queue.showToast directly.
 */
function show(...toasts: ToastRequest[]) {
  for (const toast of toasts) queue.showToast(toast)
  vi.advanceTimersByTime(1)
}

test('at most three temporary toasts show beside any number of persistent ones', () => {
  // Four of the five are temporary, so "d" pushes out "a", the oldest of them; "stays" doesn't
  // count.
  show(info('a'), info('stays', { persistent: true }), info('b'), info('c'), info('d'))
  expect(shown()).toEqual(['stays', 'b', 'c', 'd'])
})

test('a toast with a known id replaces the former one and restarts its time', () => {
  show(info('copying', { id: 'copy' }), info('other', { persistent: true }))
  vi.advanceTimersByTime(2500)
  show(info('copied', { id: 'copy' }))
  expect(shown()).toEqual(['copied', 'other'])
  // About 5000 ms have now passed since the first "copy" toast. Its own timer would have ended at
  // 3000, but the replacement runs until about 5500.
  vi.advanceTimersByTime(2500)
  expect(shown()).toEqual(['copied', 'other'])
  vi.advanceTimersByTime(500)
  expect(shown()).toEqual(['other'])
})

test('a toast disappears after three seconds, or ten at most', () => {
  // The 20,000 ms are cut to 10,000, which the two steps of 3000 and 7000 add up to.
  show(info('short'), info('long', { duration: 20_000 }))
  vi.advanceTimersByTime(3000)
  expect(shown()).toEqual(['long'])
  vi.advanceTimersByTime(7000)
  expect(shown()).toEqual([])
})

test('a toast made persistent does not disappear after its former time', () => {
  show(info('a', { id: 'x' }))
  // Applying this one stops the timer of the former "x" and starts none.
  show(info('b', { id: 'x', persistent: true }))
  vi.advanceTimersByTime(10_000)
  expect(shown()).toEqual(['b'])
})

test('clearing also removes toasts that still wait', () => {
  queue.showToast(info('late', { id: 'late' }))
  queue.clearToast('late')
  vi.advanceTimersByTime(1000)
  expect(shown()).toEqual([])
})

test('toasts that survive navigation stay when the route changes, shown or waiting', () => {
  show(info('old'), info('old survivor', { survivesNavigation: true }))
  // These two are still waiting when the route changes, so both the shown and the waiting toasts
  // include one to drop and one to keep.
  queue.showToast(info('new'))
  queue.showToast(info('new survivor', { survivesNavigation: true }))
  queue.clearToasts({ navigation: true })
  vi.advanceTimersByTime(1)
  expect(shown()).toEqual(['old survivor', 'new survivor'])
  queue.clearToasts()
  expect(shown()).toEqual([])
})
