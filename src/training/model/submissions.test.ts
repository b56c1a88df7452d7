/*
 * Checks how submissions are divided into those being prepared and those uploading, and which are
 * left out.
 */
import { expect, test } from 'vitest'
import { submissionsUnderWay } from './submissions.ts'

test('quitting interrupts trainings being prepared or uploaded, but not failed ones or those that continue in the cloud', () => {
  const submissions = {
    fresh: { modelId: null },
    again: { modelId: 'm' },
    uploading: { modelId: null, lastUploadProgress: 1 },
    failed: { modelId: null, processingFailed: true },
    learning: { modelId: null, lastUploadProgress: 1, trainingStatusObserved: true },
    deleted: { modelId: null },
  }
  // The record of the deleted style remains, but only ids in this list are looked up, so it is not
  // reported.
  const ids = Object.keys(submissions).filter(id => id !== 'deleted')
  expect(submissionsUnderWay(submissions, ids)).toEqual({
    preparingNew: ['fresh'],
    preparingChanged: ['again'],
    uploading: ['uploading'],
  })
})
