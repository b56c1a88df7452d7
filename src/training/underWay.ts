import type { RootState } from '../core/store.ts'
import { selectCachedProfiles } from '../styles/profiles.ts'
import { type ProfileSubmission, profileSubmissions } from '../styles/submissions.ts'
import { apcController } from './automatic/controller.ts'

/** What of the presets needs this program to go on running. A training that has failed needs nothing any more. */
export function trainingsUnderWay(state: RootState) {
  const submissions = profileSubmissions.get()
  const sent = selectCachedProfiles(state).flatMap(({ id }) => {
    const submission = submissions[id]
    return submission && !submission.trainingStatusObserved && !submission.processingFailed ? { id, submission } : []
  })
  const idsOf = (test: (submission: ProfileSubmission) => boolean) =>
    sent.filter(({ submission }) => test(submission)).map(({ id }) => id)
  return {
    preparingNew: idsOf(({ lastUploadProgress, modelId }) => !lastUploadProgress && !modelId),
    preparingChanged: idsOf(({ lastUploadProgress, modelId }) => !lastUploadProgress && !!modelId),
    uploading: idsOf(({ lastUploadProgress }) => !!lastUploadProgress),
    isAutomatic: !apcController.getSnapshot().canQuitApplicationSafely,
  }
}

/** The preset stays what it is. */
export const forgetSubmissions = (ids: readonly string[]): void =>
  profileSubmissions.set(all => Object.fromEntries(Object.entries(all).filter(([id]) => !ids.includes(id))))
