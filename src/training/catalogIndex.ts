/*
 * Turns the start of one catalog reading into a single engine request that carries the ids of the
 * reading and four sets of image filters made from the presets.
 */
import { request } from '../clients/engine/request.ts'
import { catalogFilterPresets, lightroomFiltersToEngine } from './model/catalogFilters.ts'

/**
 * The engine's events are matched to a reading by indexId, so it must be new for each reading,
 * while catalogs added in one call share indexBatchId.
 */
interface CatalogIndexOrder {
  catalogPath: string
  indexId: string
  indexBatchId: string
  /** In milliseconds since 1970. */
  requestedAt: number
}

/** Lets the engine count the images of a catalog for training. Events report the progress. */
export const buildCatalogIndex = ({ catalogPath, indexId, indexBatchId, requestedAt }: CatalogIndexOrder) =>
  request('indexCatalog', {
    body: {
      lrcat_path: catalogPath,
      index_id: indexId,
      index_batch_id: indexBatchId,
      requested_at: requestedAt,
      catalogs_image_count_filter_options: lightroomFiltersToEngine(catalogFilterPresets.unfiltered),
      catalogs_available_image_count_filter_options: lightroomFiltersToEngine(catalogFilterPresets.fileAvailable),
      catalogs_edited_image_count_filter_options: lightroomFiltersToEngine(catalogFilterPresets.available),
      catalogs_exports_and_edited_image_count_filter_options: lightroomFiltersToEngine(catalogFilterPresets.exported),
    },
  })
