import type { EngineStyle } from '../../../platform/engine/contract.ts'
import type { ProfileSubmission } from '../submissions.ts'

/** How far a style is on its way from its first image to a look that can be used. The twins with "re" have a look already. */
export type ProfileStatus =
  | 'incomplete'
  | 'submitted'
  | 'resubmitted'
  | 'preprocessing'
  | 'reprocessing'
  | 'uploading'
  | 'reuploading'
  | 'training'
  | 'retraining'
  | 'correcting'
  | 'complete'
  | 'failed'

/** So long after the last sign of life a training is given up. */
const SILENCE_MS = 15 * 60 * 1000

type Trained = Pick<EngineStyle, 'author' | 'status' | 'model_id' | 'model_downloaded'>

export interface Progress {
  status: ProfileStatus
  /** What is still to be remembered of the training that was sent from this machine. */
  submission?: ProfileSubmission
}

/**
 * What the engine says of a style, and what this machine knows of a training that it has sent. The styles of others are
 * always ready.
 */
export function progressOf(
  style: Trained,
  sent: ProfileSubmission | undefined,
  { now = Date.now(), sentAt = now }: { now?: number; sentAt?: number } = {},
): Progress {
  if (!isPersonal(style)) return { status: 'complete', submission: sent }
  const { model_id, status } = style
  const again = !!model_id
  const isSilent = (since: number) => now - since > SILENCE_MS
  if (sent && status === 'Failed' && isSilent(sent.lastUploadProgress ?? sentAt)) return { status: 'failed' }
  const submission = sent && !isOver(style, sent) ? sent : undefined

  if (submission) {
    if (status === 'Incomplete' || status === 'Complete' || status === 'Failed')
      return { status: sentStatus(submission, again), submission }
    if (status === 'Training') {
      const observed = submission.trainingStatusObserved ? submission : { ...submission, trainingStatusObserved: true }
      return { status: again ? 'retraining' : 'training', submission: observed }
    }
    if (status === 'Uploading' && submission.lastUploadProgress && isSilent(submission.lastUploadProgress))
      return { status: 'failed', submission }
  }
  return { status: engineStatus(style, !!submission), submission }
}

/** It has led to a new model, or to none. */
function isOver({ model_id, status }: Trained, { modelId, trainingStatusObserved }: ProfileSubmission): boolean {
  return modelId !== model_id || ((status === 'Complete' || status === 'Failed') && !!trainingStatusObserved)
}

function sentStatus(submission: ProfileSubmission, again: boolean): ProfileStatus {
  if (submission.processingFailed) return 'failed'
  if (submission.lastUploadProgress) return again ? 'reuploading' : 'uploading'
  if (submission.processingSseReceived) return again ? 'reprocessing' : 'preprocessing'
  return again ? 'resubmitted' : 'submitted'
}

function engineStatus({ status, model_id, model_downloaded }: Trained, isSent: boolean): ProfileStatus {
  const again = !!model_id
  switch (status) {
    case 'Incomplete':
      return 'incomplete'
    case 'Preprocessing':
      return 'preprocessing'
    case 'Uploading':
      return again ? (isSent ? 'reuploading' : 'correcting') : 'uploading'
    case 'Training':
      return again ? (isSent ? 'retraining' : 'correcting') : 'training'
    case 'Complete':
      return model_downloaded ? 'complete' : 'training'
    case 'Failed':
      return 'failed'
    default:
      return again ? 'complete' : 'training'
  }
}

export const isPersonal = ({ author = 'User' }: Pick<EngineStyle, 'author'>): boolean => author === 'User'
