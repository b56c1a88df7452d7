/*
 * Gathers duplicate findings until none have come for a second, then reports them as one usage
 * event. The pending map and the timer belong to the module, so all calls add to the same batch.
 */
import { duplicateScanCompletedEvent } from '../../analytics/events/scans.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { appStore } from '../../core/store.ts'
import { overlayPendingUpdates } from '../../images/imageUpdates.ts'
import type { Findings } from '../../images/model/findings.ts'
import { selectAllImages } from '../../images/select.ts'

const QUIET_MS = 1000

let pendingDuplicateChanges: Findings = new Map()
let duplicateReportTimer: ReturnType<typeof setTimeout> | undefined

/**
 * Groups change many at a time. Sends a single usage event for them, unless the photographer has gone to another shoot.
 */
export function sendDuplicateScanAnalytics(found: Findings): void {
  // A later finding for the same image replaces the earlier one.
  for (const [id, fields] of found) pendingDuplicateChanges.set(id, fields)
  const { projectId } = appStore.getState().images
  clearTimeout(duplicateReportTimer)
  duplicateReportTimer = setTimeout(() => {
    // The batch is taken out before the project check, so findings of a shoot that was left are
    // dropped and not carried into the next report.
    const changes = pendingDuplicateChanges
    pendingDuplicateChanges = new Map()
    if (appStore.getState().images.projectId !== projectId) return
    trackAnalyticsEvent(state => {
      const images = Array.from(selectAllImages(state), image => overlayPendingUpdates(image, changes.get(image.id)))
      return duplicateScanCompletedEvent(state, images)
    })
  }, QUIET_MS)
}
