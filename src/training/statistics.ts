/*
 * Turns the life of each training into statistics events, fed by two sources. The observed profile
 * list tells when a training starts and ends, while engine events tell how far preprocessing,
 * upload and download have come. The engine events pass through `progress`, which limits how often
 * a style is reported. `inTraining` and `lastReports` live as long as the workflow and hold what
 * was already sent for each style.
 */
import { engineEventBus } from '../clients/engine/events.ts'
import { observe } from '../core/observe.ts'
import type { AppStore } from '../core/store.ts'
import { type Profile, selectCachedProfiles } from '../styles/profiles.ts'
import { profileImageCounts } from '../styles/remembered.ts'
import { trackTraining } from './events.ts'

/** A style is reported at most this often while only its counts change. */
const AT_MOST_EVERY_MS = 30_000
const SECONDS_PER_IMAGE = 2

interface LastReport {
  at: number
  status: string
  imageCount: number
}

/** Reports the progress of each training to the statistics, whichever screen is open. */
export function trainingStatisticsWorkflow(store: AppStore): void {
  const inTraining = new Set<string>()
  const lastReports = new Map<string, LastReport>()
  const idsOf = (style_id: string) => ({
    style_id,
    style_creation_id: store.getState().profiles.creationIds[style_id],
  })

  observe(store, selectCachedProfiles, profiles => {
    for (const { id, status, imageCount } of profiles) {
      // A count of 0 is treated as unknown and gives way to the remembered count, then to -1. With
      // 0 in the profile and 350 remembered, 350 is reported.
      const style_image_count = imageCount || (profileImageCounts.get()[id] ?? -1)
      // `delete` returns true only for an id that was in the set. An end is therefore reported
      // once, and only for a style that was seen in training before. Training it again later
      // starts a new pair of reports.
      if (status === 'training' && !inTraining.has(id)) {
        inTraining.add(id)
        trackTraining('style_training_progress', {
          ...idsOf(id),
          ...countsOf(status, style_image_count),
          step_hard_coded_estimage_per_image: SECONDS_PER_IMAGE,
        })
      } else if (isOver(status) && inTraining.delete(id))
        trackTraining(`style_training_${status}`, { ...idsOf(id), style_image_count })
    }
  })

  const progress = (id: string, status: string, imageCount: number, isPhaseDone: boolean, data: object = {}) => {
    const last = lastReports.get(id)
    // A new status or a finished phase is reported at once. Otherwise an event 10 seconds after
    // the last report is dropped and one after 31 seconds is sent. Dropped events do not touch
    // `lastReports`, so they cannot push the next report back.
    if (last && last.status === status && !isPhaseDone && Date.now() - last.at <= AT_MOST_EVERY_MS) return
    lastReports.set(id, { at: Date.now(), status, imageCount })
    // `data` comes last so that its counts replace the defaults from `countsOf`.
    trackTraining('style_training_progress', { ...idsOf(id), ...countsOf(status, imageCount), ...data })
  }
  engineEventBus.addTransformingListener('edit_training_preprocessing_progress', event => {
    const { id, processedCount, totalToProcess, remainingSeconds } = event
    // A finished phase is reported under the name of the next one: 39 of 40 is still 'processing',
    // 40 of 40 is 'uploading'.
    const isDone = processedCount === totalToProcess
    progress(id, isDone ? 'uploading' : 'processing', totalToProcess, isDone, {
      style_processed_image_count: processedCount,
      style_uploaded_image_count: 0,
      step_estimated_time_remaining: remainingSeconds,
    })
  })
  engineEventBus.addTransformingListener('edit_training_upload_progress', event => {
    const { id, uploadedCount, totalToUpload, remainingSeconds } = event
    const isDone = uploadedCount === totalToUpload
    progress(id, isDone ? 'training' : 'uploading', totalToUpload, isDone, {
      style_uploaded_image_count: uploadedCount,
      step_estimated_time_remaining: remainingSeconds,
      step_hard_coded_estimage_per_image: SECONDS_PER_IMAGE,
    })
  })
  // Download events carry bytes but no image count, so the count of the last report is carried on,
  // or -1 if there was none.
  engineEventBus.addTransformingListener('edit_model_download_progress', ({ id, downloadedBytes, totalBytes }) =>
    progress(id, 'downloading', lastReports.get(id)?.imageCount ?? -1, downloadedBytes === totalBytes),
  )
}

const isOver = (status: Profile['status']): status is 'complete' | 'failed' =>
  status === 'complete' || status === 'failed'

/**
 * Assumes that all images are processed and uploaded, and callers in an earlier phase override
 * this.
 */
const countsOf = (style_training_status: string, imageCount: number) => ({
  style_training_status,
  style_image_count: imageCount,
  style_processed_image_count: imageCount,
  style_uploaded_image_count: imageCount,
})
