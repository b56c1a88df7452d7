import { persistedJson } from '../core/persistedValue.ts'

/** A training that was sent to the cloud. */
export interface ProfileSubmission {
  /** The model that the style had before. */
  modelId: string | null
  processingSseReceived?: boolean
  processingFailed?: boolean
  /** Milliseconds since 1970. */
  lastUploadProgress?: number
  trainingStatusObserved?: boolean
}
// Keyed by style id.
export const profileSubmissions = persistedJson<Record<string, ProfileSubmission>>('profile-submissions', {})
/** In milliseconds since 1970, keyed by style id. */
export const profileSubmissionTimes = persistedJson<Record<string, number>>('profile-submission-times', {})
