import type { ExternalStore } from '../../core/externalStore.ts'
import { log } from '../../core/log.ts'
import { areDrivesSearched, type ScannedDrive } from '../catalogs/driveScans.ts'
import type { CatalogIndexingManager } from '../catalogs/indexing.ts'
import { type PresetType, trackTraining } from '../events.ts'
import type { CatalogList } from '../model/catalogList.ts'
import { hasEnoughImages, type Minimums } from '../model/sufficiency.ts'

type OrchestratorStatus = 'waiting_for_discovery' | 'sorting' | 'indexing_batch' | 'ready' | 'insufficient' | 'disposed'

type Source<Snapshot> = Pick<ExternalStore<Snapshot>, 'subscribe'> & { getSnapshot(): Snapshot }

export interface BatchedIndexingConfig {
  catalogDiscoveryManager: Source<readonly string[]>
  driveCatalogScanningManager: Source<readonly ScannedDrive[]>
  catalogIndexingManager: Pick<CatalogIndexingManager, 'subscribe' | 'getSnapshot' | 'addCatalogPaths'>
  catalogList: Source<CatalogList>
  presetTypes: readonly PresetType[]
  minimums(): Minimums
  batchSize: number
  discoveryTimeoutMs: number
  /** Called when the status changes. */
  changed(): void
}

const tag = '[BatchedCatalogIndexing]'

/** Reads catalogs in small batches, the most recent first, until they hold enough images to learn from. */
export class BatchedCatalogIndexingOrchestrator {
  private status: OrchestratorStatus = 'waiting_for_discovery'
  private config: BatchedIndexingConfig
  private sortedCatalogs: readonly string[] = []
  private batchIndex = 0
  private startTime = Date.now()
  private stops: (() => void)[] = []

  constructor(config: BatchedIndexingConfig) {
    this.config = config
  }

  getStatus = (): OrchestratorStatus => this.status

  start(): void {
    const { batchSize, discoveryTimeoutMs, catalogDiscoveryManager, driveCatalogScanningManager: drives } = this.config
    log.info(`${tag} Started with batchSize=${batchSize}, discoveryTimeoutMs=${discoveryTimeoutMs}`)
    trackTraining('asc_batched_indexing_started', { batch_size: batchSize, discovery_timeout_ms: discoveryTimeoutMs })
    const look = () => {
      const found = drives.getSnapshot()
      if (found.length && areDrivesSearched(found)) void this.discoveryCompleted(false)
    }
    const timer = setTimeout(() => {
      log.warn(`${tag} Discovery timeout fired`)
      void this.discoveryCompleted(true)
    }, discoveryTimeoutMs)
    this.stops = [catalogDiscoveryManager.subscribe(look), drives.subscribe(look), () => clearTimeout(timer)]
    look()
  }

  dispose(): void {
    this.stopListening()
    this.status = 'disposed'
    log.info(`${tag} Disposed`)
  }

  private async discoveryCompleted(isTimedOut: boolean): Promise<void> {
    if (this.status !== 'waiting_for_discovery') return
    this.stopListening()
    const found = this.config.catalogDiscoveryManager.getSnapshot()
    const elapsed_ms = Date.now() - this.startTime
    log.info(
      `${tag} Discovery completed: ${found.length} catalogs found, timedOut=${isTimedOut}, elapsed=${elapsed_ms}ms`,
    )
    const eventData = { total_catalogs_discovered: found.length, timed_out: isTimedOut, elapsed_ms }
    trackTraining('asc_batched_discovery_completed', eventData)
    if (!found.length) log.warn(`${tag} Empty discovery - no catalogs found`)
    this.setStatus('sorting')
    const sorted = await sortCatalogsByRecency(found)
    if (this.getStatus() !== 'sorting') return // disposed of meanwhile
    const timeOf = (at: number) => sorted.at(at)?.time.toISOString() ?? null
    log.info(`${tag} Sorting completed: ${sorted.length} catalogs sorted`)
    const span = { oldest_mtime: timeOf(-1), newest_mtime: timeOf(0) }
    trackTraining('asc_batched_sorting_completed', { catalog_count: sorted.length, ...span })
    this.sortedCatalogs = sorted.map(({ path }) => path)
    this.indexNextBatch()
  }

  private indexNextBatch(): void {
    const { batchSize, catalogIndexingManager: index, catalogList } = this.config
    const batch = this.sortedCatalogs.slice(this.batchIndex * batchSize, (this.batchIndex + 1) * batchSize)
    if (!batch.length) return void this.finish('insufficient')
    this.setStatus('indexing_batch')
    const startedAt = Date.now()
    log.info(`${tag} Batch ${this.batchIndex} started: ${batch.length} catalogs`, batch)
    const eventData = { batch_index: this.batchIndex, batch_size: batch.length, catalog_paths: batch }
    trackTraining('asc_batched_index_batch_started', eventData)

    let isHandedOver = false
    let isIndexed = false
    const look = () => {
      if (this.status !== 'indexing_batch' || !isHandedOver) return
      const entries = index.getSnapshot().filter(({ catalogPath }) => batch.includes(catalogPath))
      // catalogs that could not be opened have no entry by now
      if (entries.some(({ isLoading }) => isLoading)) return
      if (!isIndexed) {
        isIndexed = true
        const images = entries.reduce((sum, { scan }) => sum + (scan?.total ?? 0), 0)
        const ready = entries.filter(({ isReady }) => isReady).map(({ catalogPath }) => catalogPath)
        const errored = batch.filter(path => !ready.includes(path))
        const elapsed_ms = Date.now() - startedAt
        const outcome = `ready=${ready.length}, errors=${errored.length}`
        log.info(
          `${tag} Batch ${this.batchIndex} indexing finished: ${images} images indexed in ${elapsed_ms}ms, ${outcome}`,
        )
        if (ready.length) log.info(`${tag} Ready catalogs:`, ready)
        if (errored.length) log.warn(`${tag} Errored catalogs:`, errored)
        const eventData = { batch_index: this.batchIndex, elapsed_ms, total_images_indexed: images }
        trackTraining('asc_batched_index_batch_completed', eventData)
      }
      if (catalogList.getSnapshot().areCountsComplete) this.checkThreshold()
    }
    this.stops = [index.subscribe(look), catalogList.subscribe(look)]
    void index.addCatalogPaths(batch).then(() => {
      isHandedOver = true
      look()
    })
  }

  private checkThreshold(): void {
    this.stopListening()
    const { catalogList, presetTypes, minimums } = this.config
    const found = catalogList.getSnapshot()
    const minimum = minimums()
    const passed = hasEnoughImages(found, presetTypes, minimum)
    const countOf = (name: PresetType, total: number, least: number) =>
      presetTypes.includes(name) ? `${total}/${least} (${total >= least ? 'sufficient' : 'insufficient'})` : 'n/a'
    const colour = countOf('colour', found.totalAvailable, minimum.colour)
    const bw = countOf('bw', found.totalAvailableBw, minimum.bw)
    log.info(`${tag} Threshold check: colour=${colour}, bw=${bw}, presetTypes=[${presetTypes}], passed=${passed}`)
    trackTraining('asc_batched_threshold_check', {
      batch_index: this.batchIndex,
      total_available: found.totalAvailable,
      total_available_bw: found.totalAvailableBw,
      preset_types: presetTypes,
      min_color_threshold: minimum.colour,
      min_bw_threshold: minimum.bw,
      passed,
    })
    if (passed) return void this.finish('ready')
    this.batchIndex++
    this.indexNextBatch()
  }

  private finish(final_status: 'ready' | 'insufficient'): void {
    const total_batches = this.batchIndex + 1
    const total_elapsed_ms = Date.now() - this.startTime
    const { totalAvailable, totalAvailableBw } = this.config.catalogList.getSnapshot()
    log.info(`${tag} Final outcome: ${final_status}, totalBatches=${total_batches}, elapsed=${total_elapsed_ms}ms`)
    trackTraining('asc_batched_indexing_completed', {
      final_status,
      total_batches,
      total_elapsed_ms,
      total_catalogs_indexed: Math.min(total_batches * this.config.batchSize, this.sortedCatalogs.length),
      total_images_available: totalAvailable,
      total_images_available_bw: totalAvailableBw,
    })
    this.setStatus(final_status)
  }

  private setStatus(status: OrchestratorStatus): void {
    this.status = status
    this.config.changed()
  }
  private stopListening(): void {
    for (const stop of this.stops) stop()
    this.stops = []
  }
}

/** Sorts catalogs with the newest first and leaves out those that cannot be read. */
async function sortCatalogsByRecency(paths: readonly string[]): Promise<{ path: string; time: Date }[]> {
  const found = await Promise.all(
    paths.map(async path => {
      const [error, time] = await tessaryApi.fileSystem.getFileModifiedTime(path)
      if (!error && time) return [{ path, time: new Date(time) }]
      log.warn(`${tag} fs.stat failed for catalog path: ${path}`)
      return []
    }),
  )
  return found.flat().sort((a, b) => b.time.getTime() - a.time.getTime())
}
