/*
 * Turns engine events into store updates, toasts, analytics and card offers. Drive events discard
 * thumbnails and pass a normalised mount point to the card workflow. Backup reports either update
 * the progress of a project or, with a final status, remove it and announce the result under a
 * toast id derived from the project. The constants at the end are read only when a handler runs,
 * so they can be declared after the object.
 */
import { ingestBackupFinishedEvent, ingestBackupsSkippedEvent } from '../analytics/events/ingest.ts'
import type { EngineEventHandlers } from '../clients/engine/events.ts'
import { request } from '../clients/engine/request.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { shortenFolderPath } from '../core/fileNames.ts'
import { stripDashes } from '../core/ids.ts'
import { appStore } from '../core/store.ts'
import { normalizeIncompleteIngestion } from '../projects/model/normalize.ts'
import { backupFinished, backupProgressUpdated, ingestionStatusUpdated } from '../projects/state.ts'
import { clearDeferrableToast, showToastUnlessDeferred } from '../ui/toasts/deferred.ts'
import { toast } from '../ui/toasts/toast.ts'
import { forgetThumbnails } from './thumbnails.ts'
import { forgetCard, offerNewCard } from './workflows.ts'

/** Handles the engine's events about cards and the copies from them. */
export const ingestEvents: EngineEventHandlers = {
  drive_mounted({ data: { id, attributes } }) {
    forgetThumbnails()
    // Other kinds of drives still discard the thumbnails above, but are not offered.
    if (id && attributes.type === 'DigitalCard') offerNewCard(placeOf(id))
  },
  drive_unmounted({ data: { id } }) {
    forgetThumbnails()
    // Needs the same `placeOf` as the mount, or "/Volumes/EOS/" and "/Volumes/EOS" would count as
    // different cards.
    forgetCard(placeOf(id))
  },

  ingest_status_changed: ({ data }) =>
    void appStore.dispatch(ingestionStatusUpdated(normalizeIncompleteIngestion(data))),

  ingest_backup_status_changed({ data }) {
    const { status, total_backups, ...backup } = data.attributes
    // A missing or zero total ends the handling here, whatever the status is.
    if (!total_backups) return
    const projectId = stripDashes(data.id)
    if (!FINAL_STATUSES.includes(status)) {
      const progress = { assetsBackedUp: backup.assets_backed_up ?? 0, numDestinations: backup.num_destinations ?? 0 }
      return void appStore.dispatch(backupProgressUpdated({ projectId, totalBackups: total_backups, ...progress }))
    }
    // Comes before the return for interrupted backups, so that their progress is removed too.
    appStore.dispatch(backupFinished({ projectId }))
    // A reminder repeats a result, so it shows a toast again but is not counted as another
    // finished backup.
    if (!backup.is_reminder) trackAnalyticsEvent(ingestBackupFinishedEvent(data))
    const id = `ingest-backup-${projectId}`
    // An interruption has no message of its own; it only withdraws what is shown or waiting under
    // this id.
    if (status === 'Interrupted') return clearDeferrableToast(id)
    const failedCount = backup.failed_files ?? 0
    const destinations = shortNames(backup.failed_destinations)
    // The request takes the engine's id with dashes, not `projectId`.
    const onClose = () => void request('markBackupRead', { params: { project: data.id } })
    // backups often end while nobody is at the computer
    const untilRead = { id, persistent: true, survivesNavigation: true, onClose }
    showToastUnlessDeferred(id, () => {
      // Success does not wait to be read and sends no request on closing. The last branch can only
      // be "CompletedWithErrors", because "Interrupted" has returned above.
      if (status === 'Complete')
        toast.success({ messageId: 'ingest.backup.complete' }, { id, survivesNavigation: true })
      else if (status === 'Failed')
        toast.error({ messageId: 'ingest.backup.failed', values: { destinations } }, untilRead)
      else
        toast.error(
          { messageId: 'ingest.backup.completedWithErrors', values: { failedCount, destinations } },
          untilRead,
        )
    })
  },

  ingest_backups_skipped({ data }) {
    const skipped = data.attributes.skipped_destinations
    if (!skipped?.length) return
    trackAnalyticsEvent(ingestBackupsSkippedEvent(data))
    // The different prefix keeps this toast from replacing the backup result of the same project.
    const id = `ingest-backup-skipped-${stripDashes(data.id)}`
    const values = { count: skipped.length, destinations: shortNames(skipped) }
    showToastUnlessDeferred(id, () =>
      toast.error({ messageId: 'ingest.backup.skippedOverlap', values }, { id, ...lasting }),
    )
  },
}

/**
 * Removes one slash at the end, but only after another character: "/Volumes/EOS/" becomes
 * "/Volumes/EOS", while "/" stays.
 */
const placeOf = (id: string) => id.replace(/(?<=.)\/$/, '')
const FINAL_STATUSES: readonly string[] = ['Complete', 'CompletedWithErrors', 'Failed', 'Interrupted']
const lasting = { duration: 10_000, survivesNavigation: true }
const shortNames = (folders: readonly string[] = []) => folders.map(shortenFolderPath).join(', ')
