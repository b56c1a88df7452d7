import type { EngineEvents } from '../../../platform/engine/contract.ts'
import type { InferenceResult } from '../../clients/engine/eventRecords.ts'
import type { AnalyticsEvent } from '../../core/analytics.ts'

/** Events about edits by AI presets, and about what happened to them in the editing program. */

export const imageEditedEvent = (edit: InferenceResult): AnalyticsEvent => ({
  topic: 'edit_image_edited_post_processed',
  data: {
    orvelle_forever_image_id: edit.orvelleImageId,
    style_id: edit.profileId,
    success: edit.inferenceSucceeded,
    temperature: edit.temperature,
    tint: edit.tint,
    exposure: edit.exposure,
    contrast: edit.contrast,
    blacks: edit.blacks,
    whites: edit.whites,
    shadows: edit.shadows,
    highlights: edit.highlights,
    auto_level_apply: edit.autoLevelApply,
    auto_level_value: edit.autoLevelValue,
    cluster_index: edit.clusterIndex,
  },
})

/** The statistics know these two events by names that already have the prefix of all topics, so they carry it twice. */
export const editProcessedEvent = ({
  attributes: edit,
}: EngineEvents['edit_image_processed']['data']): AnalyticsEvent => ({
  topic: 'tessary_edit_image_processed',
  data: {
    develop_settings: edit.develop_settings,
    exif_data: edit.exif_data,
    orvelle_image_id: edit.asset_id,
    style_id: edit.style_id,
    share_link_id: edit.sharelink_id,
    correction: edit.training_type === 'correction',
  },
})
export const editExportedEvent = ({
  attributes: edit,
}: EngineEvents['edit_image_exported_from_lightroom']['data']): AnalyticsEvent => ({
  topic: 'tessary_edited_image_exported_from_lightroom',
  data: {
    develop_settings: edit.develop_settings,
    exif_data: edit.exif_data,
    orvelle_image_id: edit.asset_id,
    style_id: edit.style_id,
    correction: edit.is_correction,
  },
})

export const correctionsCollectedEvent = ({
  id,
  attributes,
}: EngineEvents['edit_correction_collection_completed']['data']): AnalyticsEvent => ({
  topic: 'edit_correction_collection_completed',
  data: {
    catalog_path: id,
    succeeded: attributes.succeeded,
    correction_count: attributes.correction_count,
    duration_ms: attributes.duration_ms,
  },
})
