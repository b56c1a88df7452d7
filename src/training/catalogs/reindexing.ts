/*
 * Connects drive mounts to the indexing of catalogs. A mount sets `isDue`, and `look` runs at each
 * change of the catalog list or of the drive scans until it can act on the flag.
 */
import type { Drive } from '../../clients/engine/drives.ts'
import { isFeatureEnabled } from '../../clients/flags/flags.ts'
import { catalogListStore } from './catalogList.ts'
import { areDrivesSearched, driveCatalogScanningManager } from './driveScans.ts'
import { catalogIndexingManager } from './indexing.ts'
import { mountedDrivesStore } from './mountedDrives.ts'

let isDue = false

/** Reads catalogs with missing photographs again when the drive with the photographs is connected. */
export function reindexCatalogsOnDriveMount(): void {
  mountedDrivesStore.addDriveMountedCallback(driveMounted)
  catalogListStore.subscribe(look)
  driveCatalogScanningManager.subscribe(look)
}

function driveMounted({ mountPoint, driveType }: Drive): void {
  if (!isFeatureEnabled('reindexCatalogsOnDriveMount')) return
  if (driveType === 'DigitalCard') return // a card brings a new shoot, and copying it needs the drives
  if (tessaryApi.environment.isMac) void catalogIndexingManager.forceReindexCatalogsRelatingToDrive(mountPoint)
  isDue = true
}

function look(): void {
  if (!isDue) return
  const { catalogs, isAnyCatalogLoading, areCountsComplete } = catalogListStore.getSnapshot()
  // The flag stays set while anything is unfinished, so a later change of either store tries
  // again.
  if (isAnyCatalogLoading || !areCountsComplete || !areDrivesSearched(driveCatalogScanningManager.getSnapshot())) return
  // Cleared before indexing is requested, so that changes in the stores caused by it do not
  // request it again.
  isDue = false
  // A catalog with 80 available images of 100 is read again, one with 100 of 100 is not.
  const incomplete = catalogs.filter(catalog => catalog.fileAvailableImageCount < catalog.totalImageCount)
  if (incomplete.length)
    void catalogIndexingManager.addCatalogPaths(
      incomplete.map(({ catalogPath }) => catalogPath),
      { forceReindex: true },
    )
}
