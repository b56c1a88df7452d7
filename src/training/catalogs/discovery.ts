/*
 * Merges the catalog paths that the system and the engine already know with those found by the
 * drive scans, and leaves out the kinds that classifyCatalogPath marks. Both sources lead to
 * updateCatalogs, which builds the whole list anew and passes the difference from the former list
 * to the indexing manager. A timer and the photographer's return start further readings, unless
 * the manager is busy. While skipAutoIndexing is set, the list is still kept up to date, but
 * nothing is handed on for reading.
 */
import { request } from '../../clients/engine/request.ts'
import { appHistory } from '../../core/appHistory.ts'
import { ExternalStore } from '../../core/externalStore.ts'
import { log } from '../../core/log.ts'
import { trackTraining } from '../events.ts'
import {
  CATALOG_BACKGROUND_REINDEX_INTERVAL_MS,
  CATALOG_CHANGES_INTERVAL_MS,
  CATALOG_REINDEX_OLDER_THAN_MS,
  classifyCatalogPath,
} from '../model/catalogPaths.ts'
import { areDrivesSearched, driveCatalogScanningManager, isRootOfMac, type ScannedDrive } from './driveScans.ts'
import { catalogIndexingManager } from './indexing.ts'

const tag = '[CatalogDiscovery]'

/** Finds the photographer's catalogs: first those that the system knows, then those found by searching the drives. */
class CatalogDiscoveryManager extends ExternalStore<readonly string[]> {
  private catalogs: readonly string[] = []
  /**
   * Kept apart from the merged list, so that a change of drives can be merged without asking the
   * system again.
   */
  private fastCatalogs: readonly string[] = []
  /**
   * The drives as of the last update. Empty until some are reported, which isSearchOver has to
   * check, because a test of every drive succeeds on an empty list.
   */
  private mountedDrives: readonly ScannedDrive[] = []
  /**
   * Starts at the present time, so the first background reading waits for a full interval.
   */
  private lastUpdatedCatalogs = Date.now()
  private lookedForChangesAt = Date.now()
  private hasStarted = false
  /**
   * False again during each new round of questions, so the search doesn't count as over until the
   * answers are merged.
   */
  private hasAskedSystem = false
  private skipAutoIndexing = false

  constructor() {
    super()
    driveCatalogScanningManager.subscribe(this.updateCatalogs)
    setInterval(this.checkForBackgroundReindex, CATALOG_BACKGROUND_REINDEX_INTERVAL_MS)
  }

  getSnapshot = () => this.stabiliseSnapshot(this.catalogs)

  /** Runs whenever catalogs are needed, because some may have been copied to a drive since the last time. */
  startDiscovery = (): void => {
    log.info(`${tag} Starting catalog discovery`)
    // The first run has no earlier results to refresh. Later runs search the drives again and look
    // for catalogs that were changed.
    if (this.hasStarted) {
      driveCatalogScanningManager.scanAgain()
      if (!this.skipAutoIndexing) void catalogIndexingManager.reindexChanged()
    }
    this.hasStarted = true
    void this.fastDiscoverCatalogs()
  }

  /** While this is set, another part of the program decides which catalogs are read, and when. */
  setSkipAutoIndexing = (skip: boolean): void => {
    this.skipAutoIndexing = skip
    log.info(`${tag} skipAutoIndexing=${skip}`)
    // Without options, catalogs that are already known are skipped, so this starts readings for
    // the new ones only.
    if (!skip) void catalogIndexingManager.addCatalogPaths(this.catalogs) // reads what was found meanwhile
  }

  /** Whether the search has ended and all results were passed on for reading. */
  isSearchOver = (): boolean =>
    this.hasAskedSystem &&
    this.mountedDrives.length > 0 &&
    areDrivesSearched(this.mountedDrives) &&
    !catalogIndexingManager.isAdding()

  private fastDiscoverCatalogs = async (): Promise<void> => {
    const { shipHelper } = tessaryApi
    this.hasAskedSystem = false
    // Each helper call has its own catch, because one rejection would otherwise discard the
    // answers of the other sources as well.
    const [current, spotlight, { data }] = await Promise.all([
      shipHelper.getOpenLightroomCatalog().catch(() => false as const),
      shipHelper.listLightroomCatalogs().catch(() => []),
      request('getRecentCatalogs', {}),
    ])
    const recent = data?.recent_catalogs ?? []
    // An open catalog /a, a system search with /a and /b, and recent /b and /c give /a, /b, /c.
    // The filter removes the empty string that stands for no open catalog.
    this.fastCatalogs = [...new Set([current || '', ...spotlight, ...recent])].filter(Boolean)
    const sources = `current=${current ? 1 : 0}, spotlight=${spotlight.length}, recent=${recent.length}`
    log.info(`${tag} Fast discovery found ${this.fastCatalogs.length} catalogs (${sources})`)
    log.info(`${tag} Fast discovery catalogs:`, this.fastCatalogs)
    // Has to be set before the update, because markRootOfMac does nothing until the system has
    // answered.
    this.hasAskedSystem = true
    this.updateCatalogs()
  }

  private updateCatalogs = (): void => {
    const former = this.mountedDrives
    this.mountedDrives = driveCatalogScanningManager.getSnapshot()
    // The catalogs of a disconnected drive are missing here, so they end up in removed unless the
    // system or the engine also named them.
    const ofDrives = this.mountedDrives.flatMap(({ catalogPaths }) => catalogPaths)
    const kept = excludeForeignCatalogs([...new Set([...this.fastCatalogs, ...ofDrives])])
    const before = this.catalogs
    const removed = before.filter(path => !kept.includes(path))
    const added = kept.filter(path => !before.includes(path))
    this.catalogs = kept
    this.notifySubscribers()
    if (removed.length || added.length) {
      log.info(`${tag} Number of updated catalogs after merging and filtering: ${kept.length}`)
      const change = `${kept.length} total (${added.length} added, ${removed.length} removed)`
      log.info(`${tag} Catalogs updated: ${change}, skipAutoIndexing=${this.skipAutoIndexing}`)
    }
    if (!this.skipAutoIndexing) {
      // Also cancels readings of these catalogs that are still under way.
      catalogIndexingManager.removeCatalogPaths(removed)
      if (added.length) this.index(added)
      // The editing program also remembers catalogs on drives that are not connected. They come and go with these.
      if (idsOf(former) !== idsOf(this.mountedDrives)) void catalogIndexingManager.addCatalogPaths(kept)
    }
    if (added.length || !before.length)
      trackTraining('style_catalogs_discovered', {
        num_catalogs: kept.length,
        num_new_catalogs: added.length,
        discovery_source: !ofDrives.length ? 'fast' : this.fastCatalogs.length ? 'merged' : 'drive_scan',
      })
    // Comes last because the new status returns here through the subscription. By then the drive
    // is "scanned", so the second pass finds nothing to mark.
    this.markRootOfMac()
  }

  /** On the Mac's system drive, the system's own search replaces ours. */
  private markRootOfMac(): void {
    // scanDrive skips this drive without changing its status, so it would stay "unscanned" and the
    // search would never count as over.
    const root = this.mountedDrives.find(drive => isRootOfMac(drive) && drive.status === 'unscanned')
    if (root && this.hasAskedSystem) driveCatalogScanningManager.setDriveStatus(root.driveVolumeUuid, 'scanned')
  }

  /** Reads changed catalogs when the photographer returns from the editing program. */
  readChangedCatalogs = (): void => {
    // The time is noted only when a look takes place, so a return during a busy moment doesn't use
    // up the interval.
    if (Date.now() - this.lookedForChangesAt <= CATALOG_CHANGES_INTERVAL_MS || this.isBusy()) return
    this.lookedForChangesAt = Date.now()
    void catalogIndexingManager.reindexChanged()
  }

  /** Whether the photographer is choosing among the catalogs, or they are being searched for or read. */
  private isBusy = (): boolean =>
    this.skipAutoIndexing ||
    /^\/profiles\/(new|modify)\/[^/]+\/catalog-selection$/.test(appHistory.getSnapshot().pathname) ||
    this.mountedDrives.some(({ status }) => status === 'scanning') ||
    catalogIndexingManager.getSnapshot().some(({ isLoading }) => isLoading)

  private checkForBackgroundReindex = (): void => {
    if (Date.now() - this.lastUpdatedCatalogs <= CATALOG_BACKGROUND_REINDEX_INTERVAL_MS || this.isBusy()) return
    log.info(`${tag} Background reindex triggered for ${this.catalogs.length} catalogs`)
    // Passes the whole list, but the age limit in index leaves out catalogs that were read
    // recently.
    this.index(this.catalogs)
    this.lastUpdatedCatalogs = Date.now()
  }

  private index(paths: readonly string[]): void {
    // If the limit were one hour, a known catalog read 70 minutes ago would be read again and one
    // read 50 minutes ago left alone. Catalogs not known yet are read whatever the limit.
    const reindexOlderThan = Date.now() - CATALOG_REINDEX_OLDER_THAN_MS
    void catalogIndexingManager.addCatalogPaths(paths, { reindexOlderThan })
  }
}
export const catalogDiscoveryManager = new CatalogDiscoveryManager()

/**
 * Compares drives by id alone, so progress of a scan doesn't look like a drive that came or went.
 */
const idsOf = (drives: readonly ScannedDrive[]) => drives.map(({ driveVolumeUuid }) => driveVolumeUuid).join()

function excludeForeignCatalogs(paths: readonly string[]): string[] {
  // Runs parallel to paths, and an entry without a kind means that the path is kept. For three
  // paths of which the second is a sample catalog, the first and third remain.
  const kinds = paths.map(classifyCatalogPath)
  const count = (kind: string) => kinds.filter(other => other === kind).length
  const total = kinds.filter(Boolean).length
  if (total)
    trackTraining('asc_catalog_discovery_filtered', {
      total_filtered: total,
      resource_fork_count: count('resource_fork'),
      quorrin_test_count: count('quorrin_test'),
      sample_catalog_count: count('sample_catalog'),
      imagenai_count: count('imagenai'),
    })
  return paths.filter((_, at) => !kinds[at])
}
