/*
 * Keeps one indexer for each catalog path, and each indexer follows a single reading by the engine
 * from request to end. It begins on construction: it listens to the engine's events, sends the
 * request and takes progress and result from the events that carry its own id. To read a catalog
 * again, the manager cancels the indexer and puts a new one in its place. Subscribers hear of
 * changes through a throttle, and their snapshot is built from the current indexers.
 */
import type { EngineEventRecord } from '../../clients/engine/eventRecords.ts'
import { engineEventBus } from '../../clients/engine/events.ts'
import { engineEventStreamState } from '../../clients/engine/streamState.ts'
import { debugSwitches } from '../../core/debugSwitches.ts'
import { ExternalStore } from '../../core/externalStore.ts'
import { isExternalVolumePath, lastPathSegment } from '../../core/fileNames.ts'
import { log } from '../../core/log.ts'
import { throttle } from '../../core/throttle.ts'
import { buildCatalogIndex } from '../catalogIndex.ts'
import { trackTraining } from '../events.ts'
import type { IndexedCatalog } from '../model/catalogList.ts'

const AT_MOST_EVERY_MS = 1000

/** Tracks one reading of a catalog by the engine. */
export class CatalogIndexer {
  readonly catalogPath: string
  /**
   * Taken at the start of the reading, so a change to the file while it is being read still counts
   * as newer in reindexChanged.
   */
  readonly createdAt = Date.now()
  readonly indexId = crypto.randomUUID()
  /**
   * Leaves "loading" once, through end, and doesn't return to it, because another reading gets its
   * own indexer.
   */
  status: IndexedCatalog['status'] = 'loading'
  /**
   * Set only by a successful reading. Catalog counts depend on it to notice that a catalog was
   * read again.
   */
  private indexedAt: number | null = null
  private catalogRootFolderPaths: readonly string[] = []
  private totalImages = 0
  private scannedImages = 0
  private whenUpdated: () => void
  private stops: readonly (() => void)[]

  constructor(batchId: string, catalogPath: string, whenUpdated: () => void) {
    this.catalogPath = catalogPath
    this.whenUpdated = whenUpdated
    // Progress gets a throttle of its own, while success and failure call whenUpdated directly.
    const updateSoon = throttle(whenUpdated, AT_MOST_EVERY_MS)
    // The bus passes the events of all readings to each indexer, including those of an earlier
    // reading of the same catalog.
    const isOwn = ({ indexId }: { indexId: string }) => indexId === this.indexId
    this.stops = [
      engineEventBus.addTransformingListener('lrcat_index_start', event => {
        if (!isOwn(event)) return
        this.catalogRootFolderPaths = event.catalogRootFolderPaths
        log.info(
          `[CatalogIndexer] Index SSE start received: ${catalogPath}, rootFolders=${event.catalogRootFolderPaths.length}`,
        )
      }),
      engineEventBus.addTransformingListener('lrcat_index_progress', event => {
        if (!isOwn(event)) return
        this.totalImages = event.totalImageCount
        this.scannedImages = event.scannedImageCount
        updateSoon()
      }),
      engineEventBus.addTransformingListener('lrcat_index_completed', event => isOwn(event) && this.complete(event)),
    ]
    // Comes after the listeners are in place, so that no event of this reading can be missed.
    void this.indexCatalog(batchId)
  }

  getCatalog(): IndexedCatalog {
    // Progress is rounded down, so 199 of 200 images give 99 and 100 appears only when all are
    // scanned. An unknown total of 0 gives 0 instead of a division by zero.
    const { catalogPath, status, catalogRootFolderPaths, totalImages: total, scannedImages: scanned, indexedAt } = this
    return {
      catalogPath,
      status,
      isLoading: status === 'loading',
      isReady: status === 'success',
      isError: status === 'error',
      isFromPreviousTrainingOnly: false,
      catalogRootFolderPaths,
      scan: { total, scanned, progressPercentage: total ? Math.floor((scanned / total) * 100) : 0 },
      indexedAt,
    }
  }

  /**
   * Counts from the end of a successful reading, otherwise from its start. A limit of 0 makes
   * nothing stale.
   */
  isStale = (time: number): boolean => (this.indexedAt ?? this.createdAt) < time

  cancel(): void {
    log.info(`[CatalogIndexer] Index cancelled: ${this.catalogPath}`)
    // Stops listening but sends nothing to the engine. whenUpdated isn't called, because the
    // manager replaces or removes the indexer right away.
    this.end('cancelled')
  }

  private async indexCatalog(indexBatchId: string): Promise<void> {
    const { catalogPath, indexId, createdAt: requestedAt } = this
    log.info(`[CatalogIndexer] Indexing started: ${catalogPath} (indexId=${indexId})`)
    trackTraining('style_begin_index_catalog', {
      index_id: indexId,
      index_batch_id: indexBatchId,
      index_requested_at: requestedAt,
      catalog_name: lastPathSegment(catalogPath),
      catalog_path: catalogPath,
      external_volume: isExternalVolumePath(catalogPath),
    })
    const { error } = await buildCatalogIndex({ catalogPath, indexId, indexBatchId, requestedAt })
    // A reading that was cancelled or completed in the meantime keeps its status, even if the
    // request then reports an error.
    if (error && this.status === 'loading') this.fail() // no event will follow
  }

  private complete({ indexSucceeded, totalImageCount }: EngineEventRecord<'lrcat_index_completed'>): void {
    // Brings the progress to its end even if the last progress event fell short of the total.
    this.totalImages = this.scannedImages = totalImageCount
    if (!indexSucceeded) return void this.fail()
    log.info(`[CatalogIndexer] Index completed: ${this.catalogPath}, ${totalImageCount} images`)
    // Time and status are both set before the notification, so subscribers don't see a finished
    // catalog without its time.
    this.indexedAt = Date.now()
    this.end('success')
    this.whenUpdated()
  }
  private fail(): void {
    log.error(`[CatalogIndexer] Index failed: ${this.catalogPath}`)
    this.end('error')
    this.whenUpdated()
  }
  private end(status: IndexedCatalog['status']): void {
    // Once the listeners are gone, a late event can't alter a reading that has ended.
    for (const stop of this.stops) stop()
    this.status = status
  }
}

interface AddOptions {
  forceReindex?: boolean
  /** In milliseconds since 1970. Catalogs whose last reading is older are read again. */
  reindexOlderThan?: number
}

/** Holds the known catalogs and how far the engine has read each. */
export class CatalogIndexingManager extends ExternalStore<readonly IndexedCatalog[]> {
  /**
   * Setting an existing key keeps its position in a Map, so a catalog that is read again stays at
   * its place in the list.
   */
  private catalogs = new Map<string, CatalogIndexer>()
  /**
   * A counter and not a flag, because calls overlap and the first to finish must not hide the
   * others.
   */
  private adding = 0
  /**
   * One throttle for all indexers, so that many readings at once don't each notify on their own.
   */
  private notify = throttle(this.notifySubscribers, AT_MOST_EVERY_MS)

  constructor() {
    super()
    engineEventStreamState.subscribe(this.reindexInterrupted)
  }

  getSnapshot = (): readonly IndexedCatalog[] => {
    const all = [...this.catalogs.values()].map(indexer => indexer.getCatalog())
    // The debug switch shortens only what subscribers see. The readings themselves go on for all
    // catalogs.
    const slice = debugSwitches.editCatalogSlice.get()
    return this.stabiliseSnapshot(slice ? all.slice(...slice) : all)
  }

  /** Whether some catalogs are still being checked for existence. */
  isAdding = (): boolean => this.adding > 0

  /** Reads new catalogs, and known ones as the options say. Resolves once each is known to exist or not. */
  addCatalogPaths = async (paths: readonly string[], options: AddOptions = {}): Promise<void> => {
    const batchId = crypto.randomUUID()
    if (paths.length) log.info(`[CatalogIndexing] Adding ${paths.length} catalog paths (batchId=${batchId})`)
    this.adding++
    // Waits for the checks of the files and not for the readings, which go on by themselves after
    // this has resolved.
    await Promise.all(paths.map(path => this.add(batchId, path, options)))
    this.adding--
    // Needed even if no catalog was added, because isAdding may have changed.
    this.notify()
  }

  removeCatalogPaths = (paths: readonly string[]): void => {
    if (!paths.length) return
    log.info(`[CatalogIndexing] Removing ${paths.length} catalog paths`)
    for (const path of paths) this.drop(path)
    this.notify()
  }

  /**
   * Goes by the folders of the photographs and not by the place of the catalog file, so a catalog
   * on another drive is included too. The folders are known once the engine has reported the start
   * of a reading.
   */
  forceReindexCatalogsRelatingToDrive = (mountPoint: string): Promise<void> =>
    this.addCatalogPaths(
      this.getSnapshot()
        .filter(({ catalogRootFolderPaths }) => catalogRootFolderPaths.some(path => path.startsWith(mountPoint)))
        .map(({ catalogPath }) => catalogPath),
      { forceReindex: true },
    )

  /** Reads catalogs again that the editing program has changed since. */
  reindexChanged = async (): Promise<void> => {
    // Catalogs that are being read now are left out, so their reading isn't thrown away and begun
    // again.
    const known = [...this.catalogs.values()].filter(({ status }) => status !== 'loading')
    const times = await Promise.all(
      known.map(({ catalogPath }) => tessaryApi.fileSystem.getFileModifiedTime(catalogPath)),
    )
    // With a reading begun at 1000, a file changed at 1500 is read again and one changed at 800 is
    // not. A missing time counts as 0 and so as unchanged.
    const changed = known.filter(({ createdAt }, at) => Number(times[at]![1] ?? 0) > createdAt)
    if (changed.length)
      await this.addCatalogPaths(
        changed.map(({ catalogPath }) => catalogPath),
        { forceReindex: true },
      )
  }

  private async add(batchId: string, path: string, { forceReindex, reindexOlderThan = 0 }: AddOptions): Promise<void> {
    if (!(await tessaryApi.fileSystem.checkPathExists(path))) {
      log.warn(`[CatalogIndexing] Catalog path does not exist: ${path}`)
      // Applies to known catalogs too: if the file has gone, its entry goes as well.
      return void this.drop(path)
    }
    // Looked up after the await, because another call may have added or removed the catalog during
    // the check.
    const known = this.catalogs.get(path)
    // Without options the limit is 0, so a known catalog is left alone, even one whose last
    // reading failed.
    if (known && !forceReindex && !known.isStale(reindexOlderThan)) return
    log.info(`[CatalogIndexing] Indexing catalog: ${path}`)
    this.index(batchId, path)
  }

  /** Replaces any earlier reading of the catalog. */
  private index(batchId: string, path: string): void {
    // Without this, the former indexer would keep its listeners and could still notify
    // subscribers.
    this.catalogs.get(path)?.cancel()
    this.catalogs.set(path, new CatalogIndexer(batchId, path, this.notify))
  }
  private drop(path: string): void {
    this.catalogs.get(path)?.cancel()
    this.catalogs.delete(path)
  }

  /** Starts interrupted readings again. The engine may have restarted and no longer reports on them. */
  private reindexInterrupted = (): void => {
    const batchId = crypto.randomUUID()
    // Replacing the value of an existing key during the loop adds no entry to the Map, so each
    // catalog is visited once. The files aren't checked for existence again here.
    for (const [path, { status }] of this.catalogs) if (status === 'loading') this.index(batchId, path)
  }
}
export const catalogIndexingManager = new CatalogIndexingManager()
