/*
 * Takes a countdown on fake timers through two overlapping pauses to its end, and checks the
 * progress and the single timeout.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createCountdown } from './countdown.ts'

const onProgress = vi.fn()
const onTimeout = vi.fn()

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('requestAnimationFrame', (run: () => void) => setTimeout(run, 16))
  // Must follow useFakeTimers, because clearTimeout is read right here and has to be the fake one.
  vi.stubGlobal('cancelAnimationFrame', clearTimeout)
})
afterEach(() => {
  vi.useRealTimers()
  vi.clearAllMocks()
})

test('a countdown continues where it was paused, and ends only once', () => {
  const { hold, release } = createCountdown(20_000, { onProgress, onTimeout })
  release('start')
  vi.advanceTimersByTime(15_000)
  expect(onProgress.mock.lastCall?.[0]).toBeCloseTo(0.75, 2)
  hold('pointer')
  hold('window')
  vi.advanceTimersByTime(30_000)
  release('pointer')
  vi.advanceTimersByTime(30_000) // the window is still hidden
  expect(onTimeout).not.toHaveBeenCalled()
  release('window')
  // About 5000 of the 20,000 ms remain, so 4900 are too few and 200 more are enough, even with
  // frames 16 ms apart.
  vi.advanceTimersByTime(4900)
  expect(onTimeout).not.toHaveBeenCalled()
  vi.advanceTimersByTime(200)
  expect([onTimeout.mock.calls.length, onProgress.mock.lastCall?.[0]]).toEqual([1, 1])
  // The hold "finished" is still in place, so this starts nothing.
  release('pointer')
  vi.advanceTimersByTime(30_000)
  expect(onTimeout).toHaveBeenCalledOnce()
})
