import type { Drive } from '../../clients/engine/drives.ts'
import { isFeatureEnabled } from '../../clients/flags/flags.ts'
import { catalogListStore } from './catalogList.ts'
import { areDrivesSearched, driveCatalogScanningManager } from './driveScans.ts'
import { catalogIndexingManager } from './indexing.ts'
import { mountedDrivesStore } from './mountedDrives.ts'

let isDue = false

/** Photographs that were away are back with their disk: the catalogs that miss some are read again. */
export function reindexCatalogsOnDriveMount(): void {
  mountedDrivesStore.addDriveMountedCallback(driveMounted)
  catalogListStore.subscribe(look)
  driveCatalogScanningManager.subscribe(look)
}

function driveMounted({ mountPoint, driveType }: Drive): void {
  if (!isFeatureEnabled('reindexCatalogsOnDriveMount')) return
  if (driveType === 'DigitalCard') return // it brings a new shoot, and its copying needs the disks
  if (tessaryApi.environment.isMac) void catalogIndexingManager.forceReindexCatalogsRelatingToDrive(mountPoint)
  isDue = true
}

function look(): void {
  if (!isDue) return
  const { catalogs, isAnyCatalogLoading, areCountsComplete } = catalogListStore.getSnapshot()
  if (isAnyCatalogLoading || !areCountsComplete || !areDrivesSearched(driveCatalogScanningManager.getSnapshot())) return
  isDue = false
  const incomplete = catalogs.filter(catalog => catalog.fileAvailableImageCount < catalog.totalImageCount)
  if (incomplete.length)
    void catalogIndexingManager.addCatalogPaths(
      incomplete.map(({ catalogPath }) => catalogPath),
      { forceReindex: true },
    )
}
