/*
 * Follows an import into a Lightroom catalog by polling the engine, and turns what it sees into
 * analytics events. The caller reads the earlier imports before it sends the photographs and hands
 * them over in the watch, because a new import is recognised only by a date that differs from the
 * newest earlier one. From then on the loop stays with that import until its count reaches the
 * shipped number, another import appears, reads fail too often, time runs out or the signal
 * aborts.
 */
import { parseLastCatalogImports } from '../../clients/engine/catalogImports.ts'
import { request } from '../../clients/engine/request.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import type { AnalyticsTopic } from '../../core/analyticsTopics.ts'
import { log } from '../../core/log.ts'

type Imports = ReturnType<typeof parseLastCatalogImports>

export interface ImportWatch {
  modalId: string
  catalog: string | undefined
  catalogResolution: 'user_selected' | 'current_lr_open_catalog' | 'recent_catalog'
  /** Earlier imports of the catalog, newest first, or null when they are unknown. */
  former: Imports | null
  sentAt: string
  topLevelImages: number | null
  imageCount: number
  /**
   * The count that came back when the command was sent. Completion is measured against it, while
   * imageCount is only reported.
   */
  shipCount: number
}

const POLL_MS = 5000
/** Ends after 30 minutes. */
const MOST_POLLS = 360
const MOST_FAILURES = 6

/**
 * Returns null when the engine gave no data. Callers must keep this apart from an empty list:
 * without data nothing can be compared, while after an empty list the first import that appears is
 * a new one.
 */
export async function readLastImports(lrcat_path: string, limit: number): Promise<Imports | null> {
  const { data } = await request('getLRLastCatalogImports', { body: { lrcat_path, limit } })
  return data ? parseLastCatalogImports(data) : null
}

/** Reports the state of Lightroom's import dialog to the statistics, where the engine can read it. */
export async function tellImportDialog(when: 'before' | 'during', modal_id: string, catalog: string): Promise<void> {
  const { data: summary, error } = await request('getLRCImportSummary', { body: { catalog_path: catalog } })
  if (error) log.info('Failed to summarize the LRC import database', error)
  else trackAnalyticsEvent({ topic: `ship_import_modal_open_${when}_shipping`, data: { modal_id, summary } })
}

/** Reports to the statistics whether the photographs were imported. Nothing on the screen depends on it. */
export async function watchLightroomImportConfirmation(watch: ImportWatch, signal: AbortSignal): Promise<void> {
  const { catalog, former, shipCount } = watch
  const modal_id = watch.modalId
  const catalog_resolution = watch.catalogResolution
  const tell = (topic: AnalyticsTopic, data: Record<string, unknown>) =>
    trackAnalyticsEvent({ topic, data: { modal_id, catalog_resolution, ...data } })
  if (!catalog || !former) {
    const reason = catalog ? 'failed_previous_import_resolution' : 'unsure_of_user_catalog'
    log.info(
      `Ship confirmation not possible: ${catalog ? "couldn't resolve previous imports" : 'unsure of user catalog'}`,
    )
    return tell('ship_confirmation_not_possible', { reason })
  }
  tell('ship_confirmation_start', {
    previous_imports: former.map(({ importDate, imageCount }) => ({
      import_date: importDate,
      import_count: imageCount,
    })),
    ship_count: shipCount,
    image_count: watch.imageCount,
  })
  log.info(`Awaiting ship confirmation of ${shipCount} images to catalog ${catalog}`)

  let followed: string | undefined
  let lastCount: number | null = null
  let failures = 0
  const cancelled = (reason: string, line: string) => {
    log.info(line)
    tell('ship_confirmation_cancelled', { reason, confirmed_count: lastCount, ship_count: shipCount })
  }
  for (let polls = 1; ; polls++) {
    await new Promise(resolve => setTimeout(resolve, POLL_MS))
    // An abort is noticed only here, so the rest of a wait or the requests of a round can pass
    // before the watch ends.
    if (signal.aborted)
      return cancelled(
        'user_shipped_again',
        'Ship confirmation aborted: Cancelled by user due to new initiating a new ship',
      )
    await tellImportDialog('during', modal_id, catalog)
    const imports = await readLastImports(catalog, 1)
    // Null answers are counted over the whole watch, and the seventh ends it. An earlier one
    // leaves newest undefined, and the round passes without a change.
    if (!imports && ++failures > MOST_FAILURES)
      return cancelled('quorrin_unreachable', 'Quorrin unreachable/unresolveable for 30 seconds')
    const newest = imports?.[0]
    if (newest && followed !== undefined && newest.importDate !== followed)
      return cancelled('another_import_started', 'Import cancelled: Another LR import not initiated by Tessary started')
    // Can be true only until an import is followed. While the newest import still has the date of
    // former[0], nothing has started yet.
    const isNew = !!newest && followed === undefined && newest.importDate !== former[0]?.importDate
    if (isNew) {
      followed = newest.importDate
      lastCount = newest.imageCount
    }
    if (newest && followed !== undefined) {
      const progress = {
        confirmed_count: newest.imageCount,
        ship_count: shipCount,
        ship_command_sent_timestamp: watch.sentAt,
        top_level_images: watch.topLevelImages,
      }
      if (newest.imageCount >= shipCount) {
        log.info(`Import completed: Lightroom catalog reached ${newest.imageCount} of expected ${shipCount}`)
        return tell('ship_confirmation_complete', progress)
      }
      // isNew is needed because lastCount already equals the count in the round that finds the
      // import. With 100 shipped, counts of 40, 40, 70 and 100 report progress at 40 and 70 and
      // completion at 100.
      if (isNew || newest.imageCount > (lastCount ?? 0)) {
        log.info(
          `Detected import progressed: Lightroom catalog count now ${newest.imageCount} of max expected ${shipCount} with ${watch.topLevelImages} top level images in the project folder.`,
        )
        tell('ship_confirmation_partial_progress', progress)
      }
      lastCount = newest.imageCount
    }
    if (polls - 1 > MOST_POLLS)
      return cancelled(
        'confirmation_timeout',
        `Reached maximum time of 30 minutes waiting for any further progress on the LR import, and the catalog count is still ${lastCount} of max expected ${shipCount}.`,
      )
  }
}
