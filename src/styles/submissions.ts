import { persistedJson } from '../core/persistedValue.ts'

/** A training on its way to the cloud. */
export interface ProfileSubmission {
  /** The one that the style had before. */
  modelId: string | null
  processingSseReceived?: boolean
  processingFailed?: boolean
  /** Milliseconds since 1970. */
  lastUploadProgress?: number
  trainingStatusObserved?: boolean
}
// By the id of the style.
export const profileSubmissions = persistedJson<Record<string, ProfileSubmission>>('profile-submissions', {})
/** Milliseconds since 1970. */
export const profileSubmissionTimes = persistedJson<Record<string, number>>('profile-submission-times', {})
