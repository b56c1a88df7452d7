/*
 * Maps engine events to handlers that convert their data and pass it to analytics. The end of a
 * catalog's indexing also makes the cached folders and collections of that catalog outdated.
 */
import { catalogIndexedEvent, catalogScannedEvent } from '../analytics/events/catalogs.ts'
import {
  correctionsCollectedEvent,
  editExportedEvent,
  editProcessedEvent,
  imageEditedEvent,
} from '../analytics/events/edits.ts'
import { normalizeInferenceRecord } from '../clients/engine/eventRecords.ts'
import type { EngineEventHandlers } from '../clients/engine/events.ts'
import { quorrinApi } from '../clients/engine/queries.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { appStore } from '../core/store.ts'

/** Handles the engine's events about catalogs and the edits in them. */
export const trainingEvents: EngineEventHandlers = {
  lrcat_index_start: ({ data }) => trackAnalyticsEvent(catalogScannedEvent(data)),
  lrcat_index_completed({ data }) {
    trackAnalyticsEvent(catalogIndexedEvent(data))
    // The tags carry the catalog file as their ID, so cached answers tagged with other catalogs
    // stay. Queries in use are fetched again.
    const id = data.attributes.lrcat_file
    const outdated = [{ type: 'CatalogFolder', id } as const, { type: 'CatalogCollection', id } as const]
    appStore.dispatch(quorrinApi.util.invalidateTags(outdated))
  },
  edit_image_processed: ({ data }) => trackAnalyticsEvent(editProcessedEvent(data)),
  edit_image_exported_from_lightroom: ({ data }) => trackAnalyticsEvent(editExportedEvent(data)),
  edit_correction_collection_completed: ({ data }) => trackAnalyticsEvent(correctionsCollectedEvent(data)),
  edit_inference_progress({ data }) {
    // One engine event can carry several edits, and each is normalised and tracked on its own. An
    // empty list tracks nothing.
    for (const edit of data) trackAnalyticsEvent(imageEditedEvent(normalizeInferenceRecord(edit)))
  },
}
