/*
 * Decides when an automatic run submits its catalogs, gives up for lack of images or tries again.
 * Changes in the stores lead to one queued pass, which reads all snapshots afresh and takes the
 * next step. Newly connected drives have two handlers of their own: one restarts a run that lacked
 * images, the other repeats a recent submission.
 */
import type { Drive } from '../../clients/engine/drives.ts'
import { catalogListStore } from '../catalogs/catalogList.ts'
import { catalogDiscoveryManager } from '../catalogs/discovery.ts'
import { areDrivesSearched, driveCatalogScanningManager } from '../catalogs/driveScans.ts'
import { catalogIndexingManager } from '../catalogs/indexing.ts'
import { mountedDrivesStore } from '../catalogs/mountedDrives.ts'
import { trackTraining } from '../events.ts'
import { allPresetTypes, hasEnoughImages } from '../model/sufficiency.ts'
import { CLUSTER_RESUBMIT_WINDOW_MS, clusteringReadiness, styleClusteringClient } from './clustering.ts'
import { apcController } from './controller.ts'
import { minimumImages } from './minimums.ts'

const RESUBMIT_AFTER_MS = 10_000

/** Advances an automatic run when catalogs are counted and drives are connected, whether or not a view shows it. */
export function followAutomaticRun(): void {
  const catalogs = [catalogDiscoveryManager, driveCatalogScanningManager, catalogIndexingManager, catalogListStore]
  for (const source of [apcController, clusteringReadiness, ...catalogs]) source.subscribe(advanceSoon)
  mountedDrivesStore.addDriveMountedCallback(restartWithNewDrive)
  mountedDrivesStore.addDriveMountedCallback(resubmitWithNewDrive)
}

let isAdvanceQueued = false
/** Handles the changes that one event causes in several stores only once. */
function advanceSoon(): void {
  if (isAdvanceQueued) return
  isAdvanceQueued = true
  queueMicrotask(() => {
    // Cleared before the pass, so that changes made by the pass itself can queue another one.
    isAdvanceQueued = false
    advanceRun()
  })
}

function advanceRun(): void {
  const run = apcController.getSnapshot()
  const presetTypes = run.presetTypes ?? allPresetTypes
  const found = catalogListStore.getSnapshot()
  const isEnough = hasEnoughImages(found, presetTypes, minimumImages())
  // Catalogs on a new drive are counted some moments after it is connected.
  if (run.currentStatus === 'errorInsufficientImages' && isEnough) apcController.startApc({ presetTypes })
  // The snapshot is older than a restart just above, so such a pass ends here and the restarted
  // run is handled by a later one.
  if (run.currentStatus !== 'progress') return
  const { status, clusterSizes, profileIds } = styleClusteringClient.getSnapshot()
  // A submission that is under way or has already brought clusters or profiles must not be
  // doubled.
  if (status === 'loading' || clusterSizes.length || profileIds.length) return
  if (isEnough) {
    // If the engine cannot take a submission yet, the pass just ends. Readiness is among the
    // subscribed sources and brings the run back here.
    if (clusteringReadiness.getSnapshot())
      void styleClusteringClient.submitCluster({ presetTypes, styleCreationId: run.styleCreationId })
    return
  }
  const drives = driveCatalogScanningManager.getSnapshot() // stays empty when the engine cannot list the drives
  // Too few images count as final only when nothing can add to them: the search has ended and no
  // catalog is still being read or counted. After five minutes, searched drives are enough, so a
  // slow search elsewhere does not hold up the answer.
  const isSearchOver =
    run.currentProgressStep === 'analyzing' &&
    (catalogDiscoveryManager.isSearchOver() || (run.hasBeenFiveMinutesSinceProgress && areDrivesSearched(drives))) &&
    found.areCountsComplete &&
    !found.isLoading &&
    !found.isAnyCatalogLoading &&
    [undefined, 'ready', 'insufficient', 'disposed'].includes(run.orchestratorStatus)
  if (!isSearchOver) return
  apcController.handleInsufficientImages({
    totalAvailableImages: found.totalAvailable,
    bwImages: found.totalAvailableBw,
    numCatalogsIndexed: found.catalogCount,
    numCatalogsWithErrors: found.catalogs.filter(({ isError }) => isError).length,
  })
}

/** Starts another attempt, because the missing images may be on the new drive. */
function restartWithNewDrive(_: Drive): void {
  // Read before the restart, so the event belongs to the attempt that lacked images.
  const { currentStatus, styleCreationId: style_creation_id } = apcController.getSnapshot()
  if (currentStatus !== 'errorInsufficientImages') return
  apcController.startApc()
  const total_available_images = catalogListStore.getSnapshot().totalAvailable
  trackTraining('asc_drive_mounted_while_on_insufficient_images', { style_creation_id, total_available_images })
}

/** Sends the catalogs again if that happened only a moment ago, to include those on the new drive. */
function resubmitWithNewDrive(): void {
  // Remembered from the moment the drive was connected. If another run has begun by the time of
  // sending, the ids differ and nothing is sent.
  const { styleCreationId } = apcController.getSnapshot()
  const isWanted = () => {
    const { clusterLastSubmittedAt, profileIds, status } = styleClusteringClient.getSnapshot()
    return (
      clusterLastSubmittedAt > 0 &&
      !profileIds.length &&
      status !== 'success' &&
      apcController.getSnapshot().styleCreationId === styleCreationId
    )
  }
  if (!isWanted()) return
  if (Date.now() - styleClusteringClient.getSnapshot().clusterLastSubmittedAt >= CLUSTER_RESUBMIT_WINDOW_MS) return
  // The delay gives the catalogs on the new drive time to be found. The conditions are checked
  // again afterwards, because the submission may have succeeded meanwhile.
  setTimeout(() => {
    const stop = clusteringReadiness.subscribe(submit)
    // Tried at once as well, since an engine that is already ready may report no further change.
    submit()
    function submit() {
      // Stays subscribed only while sending is still wanted but not yet possible.
      if (isWanted() && !clusteringReadiness.getSnapshot()) return
      // Unsubscribes before sending, so that a change of readiness during the submission cannot
      // send it twice.
      stop()
      if (!isWanted()) return
      const presetTypes = apcController.getSnapshot().presetTypes ?? allPresetTypes
      void styleClusteringClient.submitCluster({ force: true, presetTypes, styleCreationId })
    }
  }, RESUBMIT_AFTER_MS)
}
