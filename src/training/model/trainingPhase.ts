import type { ProfileStatus } from '../../styles/model/status.ts'

export type TrainingPhase = 'preprocessing' | 'uploading' | 'training' | 'downloading' | 'complete' | 'failed'

export interface PreprocessingRecord {
  id: string
  processedCount: number
  totalToProcess: number
  remainingSeconds: number
}
export interface UploadRecord {
  id: string
  uploadedCount: number
  totalToUpload: number
  remainingSeconds: number
}
export interface DownloadRecord {
  id: string
  downloadedBytes: number
  totalBytes: number
}
/** The engine's latest report. */
export type ProgressRecord = PreprocessingRecord | UploadRecord | DownloadRecord

interface LearningStyle {
  status?: ProfileStatus
  modelIsDownloaded?: boolean
}

/** Returns the phase in which a style's screens open. */
export function initialPhase(style: LearningStyle, last: ProgressRecord | undefined): TrainingPhase {
  switch (style.status) {
    case 'uploading':
    case 'reuploading':
      return last && 'uploadedCount' in last ? 'uploading' : 'preprocessing'
    case 'training':
    case 'retraining':
      return 'training'
    case 'correcting':
      return 'complete'
    case 'complete':
      return completedPhase(style)
    case 'failed':
      return 'failed'
    default:
      return 'preprocessing'
  }
}

/** Returns the phase after the style's status has changed, because events can have been missed. */
export function phaseAfterStatus(phase: TrainingPhase, style: LearningStyle): TrainingPhase {
  switch (style.status) {
    case 'failed':
      return 'failed'
    case 'training':
    case 'retraining':
      return phase === 'preprocessing' || phase === 'uploading' ? 'training' : phase
    case 'complete':
      return phase === 'failed' ? phase : completedPhase(style)
    default:
      return phase
  }
}

const completedPhase = ({ modelIsDownloaded }: LearningStyle) => (modelIsDownloaded ? 'complete' : 'downloading')

/** Whether too few files are done to estimate the total time. */
const isEarly = (done: number, total: number) => done / total < 0.05 && done < 250
const UNKNOWN = -1

/** `waitingSeconds` is the time that the events still to be shown will take. */
export const shownPreprocessing = (event: PreprocessingRecord, waitingSeconds: number): PreprocessingRecord => ({
  ...event,
  remainingSeconds: isEarly(event.processedCount, event.totalToProcess)
    ? UNKNOWN
    : Math.max(event.remainingSeconds, waitingSeconds),
})
export const shownUpload = (event: UploadRecord): UploadRecord => ({
  ...event,
  remainingSeconds: isEarly(event.uploadedCount, event.totalToUpload) ? UNKNOWN : event.remainingSeconds,
})
export const beginningUpload = ({ id, totalToProcess }: PreprocessingRecord): UploadRecord => ({
  id,
  uploadedCount: 0,
  totalToUpload: totalToProcess,
  remainingSeconds: UNKNOWN,
})

/** Events can arrive out of order. Whether this one does not lower the count. */
export function isUpToDate(event: UploadRecord | DownloadRecord, last: ProgressRecord | undefined): boolean {
  if ('uploadedCount' in event) return !(last && 'uploadedCount' in last) || event.uploadedCount >= last.uploadedCount
  return !(last && 'downloadedBytes' in last) || event.downloadedBytes >= last.downloadedBytes
}

/** Returns whole minutes, or a word when there is no such number. */
export function remainingTimeText(seconds: number | undefined, done = 0, total = 0): string {
  const percent = (done / (total || 1)) * 100
  if (seconds === undefined || seconds === UNKNOWN || (seconds === 0 && percent < 20)) return 'calculating'
  return seconds <= 60 ? 'lessThanOneMinute' : String(Math.ceil(seconds / 60))
}

const TRAINING_SECONDS_PER_IMAGE = 0.05
const TRAINING_MIN_SECONDS = 110

/** Returns the estimated seconds left and the progress in percent. Without a start time, the training has ended. */
export function trainingTimeRemaining(imageCount: number, submittedAt = 0, now = Date.now()): [number, number] {
  const total = Math.max(TRAINING_MIN_SECONDS, imageCount * TRAINING_SECONDS_PER_IMAGE)
  const remaining = Math.max(total - (now - submittedAt) / 1000, 0)
  return [remaining, ((total - remaining) / total) * 100]
}
