/*
 * Builds the events that report on reading photographs and scanning them: import errors, finished
 * metadata readings and duplicate scans. The counts are made from the images the caller passes in,
 * not from the store, which supplies just the project context of the duplicate event. Nothing is
 * sent from here, though a failed guess at the capture order is also logged.
 */
import type { AssetResource } from '../../../platform/engine/contract.ts'
import { ImageStatus } from '../../../platform/engine/contract.ts'
import type { AnalyticsEvent } from '../../core/analytics.ts'
import { log } from '../../core/log.ts'
import type { RootState } from '../../core/store.ts'
import type { Asset } from '../../images/model/image.ts'
import { currentProjectCreationId } from '../../projects/creation.ts'
import { selectAnalyticsProjectContext } from '../projectContext.ts'

/**
 * The creation id is read at the moment of the call and left out entirely when there is none.
 */
export const importErrorEvent = (projectId: string, errorName: string): AnalyticsEvent => ({
  topic: 'import_error_from_sse',
  data: {
    project_id: projectId,
    error_name: errorName,
    ...(currentProjectCreationId && { project_creation_id: currentProjectCreationId }),
  },
})

/** Counts the ratings, colours and flags that the photographs already had when they were read. */
export function metadataReadingCompletedEvent(
  projectId: string,
  durationMs: number | undefined,
  assets: readonly AssetResource[],
): AnalyticsEvent {
  // Starting each bucket at 0 keeps empty ones in the report. Ratings are expected to be whole
  // numbers up to 5, as no other buckets exist.
  const ratings: Record<string, number> = { none: 0, 1: 0, 2: 0, 3: 0, 4: 0, 5: 0 }
  const colors: Record<string, number> = { none: 0, Red: 0, Yellow: 0, Green: 0, Blue: 0, Purple: 0 }
  const flags = { untagged: 0, tagged: 0, rejected: 0 }
  let read = 0
  for (const { attributes: asset } of assets) {
    // Tests one bit of the status. Only images_read depends on it; the counts below include images
    // that are not yet read.
    if (asset.status & ImageStatus.MetadataRead) read++
    ratings[asset.rating > 0 ? asset.rating : 'none']!++
    // Names must match exactly, so a label such as 'Orange' is counted under none.
    colors[asset.color in colors ? asset.color : 'none']!++
    // Rejection outranks a tag, and an image lands in one bucket, so the three add up to the
    // number of assets.
    flags[asset.hide ? 'rejected' : asset.tagged ? 'tagged' : 'untagged']++
  }
  const hasMatched = captureTimeHeuristic(assets)
  // Undefined means that there was no guess to judge, which is not a failure.
  if (hasMatched === false) log.info('Heuristic capture time sort failed')
  return {
    topic: 'metadata_reading_completed',
    data: {
      project_id: projectId,
      duration_ms: durationMs,
      images_read: read,
      ...(hasMatched !== undefined && { heuristic_matched_capture_times: hasMatched }),
      pre_existing_rating_counts: ratings,
      pre_existing_color_counts: colors,
      pre_existing_flag_counts: flags,
    },
  }
}

/**
 * Whether the order that the engine guessed from file names matches the capture times; undefined when it guessed none.
 */
function captureTimeHeuristic(assets: readonly AssetResource[]): boolean | undefined {
  // The first image speaks for the whole list; an empty list gives undefined as well.
  if (assets[0]?.attributes.pseudo_capture_index === undefined) return undefined
  const guesses = new Map<string, number>() // the first image of each moment
  for (const { attributes } of assets) {
    const time = attributes.capture_time ?? ''
    // Images of the same moment have no order to check, so just the first in the list counts. A
    // missing index is taken as 0.
    if (!guesses.has(time)) guesses.set(time, attributes.pseudo_capture_index ?? 0)
  }
  // Times are compared as text, which matches their order as long as they share one format. Map
  // keys are unique, so ties cannot occur.
  const inTime = [...guesses].sort(([a], [b]) => (a < b ? -1 : 1)).map(([, guess]) => guess)
  // Guesses must rise strictly: 1, 2 passes, while 1, 1 and 1, 0 fail. A single moment passes.
  return inTime.every((guess, at) => at === 0 || inTime[at - 1]! < guess)
}

/** Counts the duplicates among these images, which may be newer than those of the store. */
export function duplicateScanCompletedEvent(state: RootState, images: Iterable<Asset>): AnalyticsEvent {
  let groups = 0
  let members = 0
  for (const { isDuplicatePrimary, duplicateMemberAssetIds } of images) {
    // Only primaries are counted, so a group is not counted again for its other members. Lists of
    // 3 and 2 ids give 2 groups and 5 photos.
    if (!isDuplicatePrimary || !duplicateMemberAssetIds) continue
    groups++
    members += duplicateMemberAssetIds.length
  }
  return {
    topic: 'scan_completed',
    data: {
      ...selectAnalyticsProjectContext(state),
      scan_type: 'incremental',
      duplicate_groups_count: groups,
      duplicate_photos_count: members,
    },
  }
}
