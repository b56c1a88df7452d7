import type { EngineStyle } from '../../../platform/engine/contract.ts'
import type { ProfileSubmission } from '../submissions.ts'

/** The stages of a style from its first image to a usable look. Those with "re" already have an older look. */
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

/** A training is given up after this long without a sign of life. */
const SILENCE_MS = 15 * 60 * 1000

type Trained = Pick<EngineStyle, 'author' | 'status' | 'model_id' | 'model_downloaded'>

interface Progress {
  status: ProfileStatus
  /** The part of the submission that still has to be remembered. */
  submission?: ProfileSubmission
}

/**
 * Combines what the engine reports of a style with what this machine knows of a training it has sent. The styles of
 * others are always ready.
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

/** Whether the training has ended, with a new model or without one. */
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
