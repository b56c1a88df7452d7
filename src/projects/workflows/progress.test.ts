/*
 * Tests the wording of the remaining time by itself, then the progress selectors with a store and
 * fake timers.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { storeWith } from '../../../test/smallProject.ts'
import { type TimeRemaining, timeRemainingMessage } from '../model/timeRemaining.ts'
import { projectUpdatedFromEngine } from '../state.ts'
import {
  clearAssessmentTicks,
  clearMetadataTicks,
  notifyAssessmentTick,
  notifyMetadataTick,
  selectAssessmentProgress,
  selectMetadataProgress,
} from './progress.ts'

beforeEach(() => void vi.useFakeTimers())

// The average is in milliseconds per image. With 100 ms and 3600 images left, 360,000 ms make 6
// minutes, which 100 ticks report as 6 but only 30 ticks as 10. With 1000 ms and 7500 images, 125
// minutes become 2 hours and 5 minutes.
test.each<[string, ms: number, ticks: number, remaining: number, percent: number, expected: TimeRemaining | null]>([
  ['too few images measured', 100, 24, 6000, 50, null],
  ['too little done', 100, 30, 6000, 2, null],
  ['nothing left', 100, 30, 0, 99, null],
  ['seconds', 100, 30, 60, 50, { id: 'common.timeRemaining.lessThanMinute' }],
  [
    'few images measured: rounded up',
    100,
    30,
    3600,
    50,
    { id: 'common.timeRemaining.minutes', values: { minutes: 10 } },
  ],
  [
    'many images measured: rounded to the minute',
    100,
    100,
    3600,
    50,
    { id: 'common.timeRemaining.minutes', values: { minutes: 6 } },
  ],
  ['hours', 1000, 200, 7500, 50, { id: 'common.timeRemaining.hoursMinutes', values: { hours: 2, minutes: 5 } }],
])('%s', (_, average, ticks, remaining, percent, expected) => {
  expect(timeRemainingMessage({ average, ticks }, remaining, percent)).toEqual(expected)
})

test("the estimates follow the engine's pace until the project is complete", () => {
  // Ten of the twenty images have the status 5, which holds both counted bits, so both selectors
  // give 50 percent.
  const images = Array.from({ length: 20 }, (_, n) => [`i${n}`, { status: n < 10 ? 5 : 0 }] as const)
  const store = storeWith(Object.fromEntries(images))
  const project = store.getState().projects.projects.p!
  store.dispatch(projectUpdatedFromEngine({ project: { ...project, status: 1 } }))
  // The timers belong to the module, not to the store, so ticks from elsewhere have to be removed.
  clearMetadataTicks()
  clearAssessmentTicks()
  // The 170 ticks pass the assessment limit of 160, while 20 metadata ticks are too few for an
  // estimate. At one second per tick, the ten images left take 10,000 ms.
  for (let tick = 0; tick < 170; tick++) {
    vi.advanceTimersByTime(1000)
    notifyAssessmentTick()
    if (tick < 20) notifyMetadataTick()
  }
  expect(selectMetadataProgress(store.getState())).toMatchObject({ percentComplete: 50, timeRemaining: null })
  expect(selectAssessmentProgress(store.getState())).toEqual({
    percentComplete: 50,
    timeRemaining: { id: 'common.timeRemaining.lessThanMinute' },
    timeRemainingMilliseconds: 10_000,
  })
  // The image counts are still 10 of 20, so the 100 percent comes from the project's status alone.
  store.dispatch(projectUpdatedFromEngine({ project }))
  expect(selectAssessmentProgress(store.getState()).percentComplete).toBe(100)
})
