/*
 * Checks the phase in which a style's screens open, how a later status moves it, and which
 * remaining time is shown.
 */
import { expect, test } from 'vitest'
import {
  initialPhase,
  isUpToDate,
  phaseAfterStatus,
  remainingTimeText,
  shownPreprocessing,
  trainingTimeRemaining,
} from './trainingPhase.ts'

const upload = { id: 's', uploadedCount: 150, totalToUpload: 400, remainingSeconds: 90 }

test.each([
  ['an unknown style', initialPhase({}, undefined), 'preprocessing'],
  ['an upload seen before', initialPhase({ status: 'uploading' }, upload), 'uploading'],
  ['an upload without any records', initialPhase({ status: 'uploading' }, undefined), 'preprocessing'],
  ['a model that is still downloading', initialPhase({ status: 'complete' }, undefined), 'downloading'],
  ['a failure while the page is open', phaseAfterStatus('uploading', { status: 'failed' }), 'failed'],
  ['missed events', phaseAfterStatus('preprocessing', { status: 'training' }), 'training'],
  [
    'a failed upload that the list still shows as running',
    phaseAfterStatus('failed', { status: 'uploading' }),
    'failed',
  ],
])('the screen of %s', (_, phase, expected) => expect(phase).toBe(expected))

test('the remaining time', () => {
  const event = { id: 's', processedCount: 10, totalToProcess: 400, remainingSeconds: 120 }
  // 10 of 400 is 2.5 percent and fewer than 250 are done, so the reported 120 seconds are replaced
  // by the unknown value.
  const early = shownPreprocessing(event, 0)
  expect(remainingTimeText(early.remainingSeconds, 10, 400)).toBe('calculating')
  // The 200 seconds of waiting exceed the reported 120, and 200 / 60 is rounded up to 4 minutes.
  const later = shownPreprocessing({ ...event, processedCount: 300 }, 200) // many are still to be shown
  expect(remainingTimeText(later.remainingSeconds, 300, 400)).toBe('4')
  expect(remainingTimeText(60, 390, 400)).toBe('lessThanOneMinute')
  expect(isUpToDate({ ...upload, uploadedCount: 120 }, upload)).toBe(false)

  // 20 images would take 1 second, so the minimum of 110 applies. After 60 seconds 50 are left,
  // and 60 / 110 is about 55 percent.
  const [remaining, percent] = trainingTimeRemaining(20, 1_000_000, 1_060_000)
  expect([remaining, Math.round(percent)]).toEqual([50, 55])
  expect(trainingTimeRemaining(20)).toEqual([0, 100])
})
