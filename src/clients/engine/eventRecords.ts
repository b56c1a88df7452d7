/*
 * Turns events from the engine into flat records for the page's listeners.
 * `engineEventTransformers` holds one function per event name; `addTransformingListener` in
 * events.ts picks one by name and hands its result to the listener. The functions keep no state
 * and only read the event. The record types are inferred from what they return, so renaming a key
 * here changes the type that listeners are checked against.
 */
import type { EditedImage, EngineEvents, Resource } from '../../../platform/engine/contract.ts'
import { stripDashes } from '../../core/ids.ts'

/**
 * The resource's `id` becomes the profile's id; the id of the image is among the attributes.
 */
type EditedResource = Resource<string, EditedImage>

/** Converts what an AI preset has done to one image. */
export function normalizeInferenceRecord({ type, id, attributes: edit }: EditedResource) {
  return {
    type,
    profileId: id,
    orvelleImageId: edit.image_inference_id,
    inferencedFilePath: edit.file,
    inferenceSucceeded: edit.inference_succeeded,
    totalCount: edit.total_asset_count,
    totalSuccessful: edit.successful_asset_count,
    totalFailed: edit.failed_asset_count,
    inferenceId: edit.inference_id,
    projectId: edit.project_id,
    temperature: edit.color_temp,
    tint: edit.tint,
    exposure: edit.exposure,
    contrast: edit.contrast,
    blacks: edit.blacks,
    whites: edit.whites,
    shadows: edit.shadows,
    highlights: edit.highlights,
    autoLevelApply: edit.auto_level_apply,
    autoLevelValue: edit.auto_level_value,
    clusterIndex: edit.cluster_index,
  }
}
export type InferenceResult = ReturnType<typeof normalizeInferenceRecord>

/** Converts events to plain records with the page's names. */
export const engineEventTransformers = {
  // Attributes are spread last, so one that shares a name with a member of the resource wins. They
  // keep the engine's names.
  apply_snapshots_progress: ({ data: { attributes, ...resource } }: EngineEvents['apply_snapshots_progress']) => ({
    ...resource,
    ...attributes,
  }),

  edit_training_preprocessing_progress({
    data: { attributes, ...resource },
  }: EngineEvents['edit_training_preprocessing_progress']) {
    // With 30 processed of 120, `remainingToProcess` is 90.
    const { processed, total, remaining_seconds } = attributes
    return {
      ...resource,
      processedCount: processed,
      totalToProcess: total,
      remainingSeconds: remaining_seconds,
      remainingToProcess: total - processed,
    }
  },
  edit_training_upload_progress: ({
    data: { attributes, ...resource },
  }: EngineEvents['edit_training_upload_progress']) => ({
    ...resource,
    uploadedCount: attributes.uploaded,
    totalToUpload: attributes.total,
    remainingSeconds: attributes.remaining_seconds,
  }),
  edit_upload_completed: ({ data: { attributes, ...resource } }: EngineEvents['edit_upload_completed']) => ({
    ...resource,
    uploadSucceeded: attributes.upload_succeeded,
  }),
  edit_model_download_progress: ({
    data: { attributes, ...resource },
  }: EngineEvents['edit_model_download_progress']) => ({
    ...resource,
    downloadedBytes: attributes.downloaded_bytes,
    totalBytes: attributes.total_bytes,
  }),
  // The spread still holds `id`, so the record has the same value under `id` and `profileId`.
  edit_model_download_completed: ({
    data: { attributes, ...resource },
  }: EngineEvents['edit_model_download_completed']) => ({
    ...resource,
    profileId: resource.id,
    downloadSucceeded: attributes.download_succeeded,
  }),
  // Members are picked by name instead of spread, so this record has `profileId` but no `id`.
  edit_correction_upload_completed: ({
    data: { type, id, attributes },
  }: EngineEvents['edit_correction_upload_completed']) => ({
    type,
    profileId: id,
    imageCount: attributes.image_count,
    sharelinkId: attributes.sharelink_id,
    assetLocationId: attributes.asset_location_id,
  }),

  // This event carries a list and gives one record per image in the same order; the increment
  // event carries a single image.
  edit_inference_progress: ({ data }: EngineEvents['edit_inference_progress']) => data.map(normalizeInferenceRecord),
  edit_inference_increment: ({ data }: EngineEvents['edit_inference_increment']) => normalizeInferenceRecord(data),
  // `errors` holds only the titles and is an empty list when the event has no `meta` or no errors,
  // so listeners can loop over it without a check. `total_images_rotated` keeps the engine's name.
  edit_inference_completed: ({ data: { type, id, attributes }, meta }: EngineEvents['edit_inference_completed']) => ({
    type,
    profileId: id,
    succeeded: attributes.inference_succeeded,
    total_images_rotated: attributes.total_images_rotated,
    isCancelled: attributes.is_cancelled,
    errors: meta?.errors?.map(({ title }) => title) ?? [],
  }),

  // Both durations are in seconds, though their names in the record don't say so.
  lrcat_index_start: ({ data: { id, attributes: index } }: EngineEvents['lrcat_index_start']) => ({
    indexId: id,
    catalogPath: index.lrcat_file,
    catalogCollectionCount: index.catalog_collection_count,
    totalImageCount: index.total_image_count,
    indexingDuration: index.indexing_duration_in_seconds,
    catalogFolderCount: index.catalog_folder_count,
    catalogRootFolderPaths: index.catalog_root_folder_paths,
    totalDuration: index.total_duration_in_seconds,
    batchId: index.batch_id,
    requestedAt: index.requested_at,
  }),
  lrcat_index_progress: ({ data: { id, attributes: index } }: EngineEvents['lrcat_index_progress']) => ({
    indexId: id,
    catalogPath: index.lrcat_file,
    scannedImageCount: index.scanned_image_count,
    availableImageCount: index.available_image_count,
    totalImageCount: index.total_image_count,
    indexingDuration: index.indexing_duration_in_seconds,
    totalDuration: index.total_duration_in_seconds,
    batchId: index.batch_id,
    requestedAt: index.requested_at,
  }),
  // The durations have other names here than in the start and progress records, so code that reads
  // all three must handle both.
  lrcat_index_completed: ({ data: { id, attributes: index } }: EngineEvents['lrcat_index_completed']) => ({
    indexId: id,
    catalogPath: index.lrcat_file,
    indexSucceeded: index.succeeded,
    batchId: index.batch_id,
    totalImageCount: index.total_image_count,
    requestedAt: index.requested_at,
    indexingDurationInSeconds: index.indexing_duration_in_seconds,
    totalDurationInSeconds: index.total_duration_in_seconds,
    availableImageCount: index.available_image_count,
  }),

  // The path comes from the resource's `id`, and `type` from the attributes. Exactly one of the
  // two flags is true.
  drive_mounted: ({ data: { id, attributes } }: EngineEvents['drive_mounted']) => ({
    type: attributes.type,
    volumeName: attributes.volume_name,
    volumePath: id,
    heuristicIsMount: id !== '',
    heuristicIsDismount: id === '',
  }),

  // Failures count as handled: with 7 completed and 2 failed of 10, `current` is 9. The request's
  // id is an attribute here, but the resource's own `id` in `movecopy_complete`.
  movecopy_progress: ({ data: { attributes } }: EngineEvents['movecopy_progress']) => ({
    requestId: attributes.request_id,
    current: attributes.completed + attributes.failed,
    total: attributes.total,
  }),
  /**
   * `copied` holds the new ids, keyed by the original image; `failed` holds reasons, keyed by the image that stayed.
   */
  movecopy_complete: ({ data: { id, attributes } }: EngineEvents['movecopy_complete']) => ({
    requestId: id,
    copied: mapEntries(attributes.copied, stripDashes),
    moved: attributes.moved.map(stripDashes),
    failed: mapEntries(attributes.failed, reason => reason),
  }),
}

export type TransformedEventName = keyof typeof engineEventTransformers
export type EngineEventRecord<Name extends TransformedEventName> = ReturnType<(typeof engineEventTransformers)[Name]>

/**
 * Strips the dashes from each key and lets `toValue` decide about the value: `{ 'b-2': 'x' }`
 * becomes `{ b2: 'x' }`. Keys that differ only in dashes would merge, and the last one would win.
 */
const mapEntries = (byId: Record<string, string>, toValue: (value: string) => string) =>
  Object.fromEntries(Object.entries(byId).map(([id, value]) => [stripDashes(id), toValue(value)]))
