import { expect, test } from 'vitest'
import type { EngineStyle } from '../../../platform/engine/contract.ts'
import type { ProfileSubmission } from '../submissions.ts'
import { progressOf } from './status.ts'

const MINUTE = 60_000
const now = 100 * MINUTE

test.each<[string, Partial<EngineStyle>, Partial<ProfileSubmission> | undefined, string, boolean]>([
  ['styles of others are ready', { author: 'Orvelle', status: 'Training' }, undefined, 'complete', false],
  ['sent, and no news yet', { status: 'Incomplete' }, {}, 'submitted', true],
  ['sent again', { status: 'Complete', model_id: 'old' }, { modelId: 'old' }, 'resubmitted', true],
  ['uploading', { status: 'Incomplete' }, { lastUploadProgress: now }, 'uploading', true],
  ['upload stalled', { status: 'Uploading' }, { lastUploadProgress: now - 16 * MINUTE }, 'failed', true],
  ['a new model has arrived', { status: 'Complete', model_id: 'new' }, { modelId: 'old' }, 'complete', false],
  ['model still downloading', { status: 'Complete', model_id: 'new', model_downloaded: false }, {}, 'training', false],
  ['learning from corrections', { status: 'Training', model_id: 'old' }, undefined, 'correcting', false],
  [
    'failed while the application was closed',
    { status: 'Failed' },
    { lastUploadProgress: now - 16 * MINUTE },
    'failed',
    false,
  ],
  ['failed before, and sent again just now', { status: 'Failed' }, {}, 'submitted', true],
])('%s', (_, style, sent, status, isRemembered) => {
  const given = { status: 'Complete' as const, model_id: null, model_downloaded: true, ...style }
  const progress = progressOf(given, sent && { modelId: null, ...sent }, { now, sentAt: now - MINUTE })
  expect([progress.status, !!progress.submission]).toEqual([status, isRemembered])
})
