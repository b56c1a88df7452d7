import type { ProfileSubmission } from '../../styles/submissions.ts'

/** Returns the submitted presets that need the program to keep running. Failed ones do not. */
export function submissionsUnderWay(submissions: Readonly<Record<string, ProfileSubmission>>, ids: readonly string[]) {
  const sent = ids.filter(id => {
    const submission = submissions[id]
    return submission && !submission.trainingStatusObserved && !submission.processingFailed
  })
  const { uploading = [], preparing = [] } = Object.groupBy(sent, id =>
    submissions[id]!.lastUploadProgress ? 'uploading' : 'preparing',
  )
  return {
    uploading,
    preparingNew: preparing.filter(id => !submissions[id]!.modelId),
    preparingChanged: preparing.filter(id => submissions[id]!.modelId),
  }
}
