/*
 * Defines which data each training event must carry and sends these events to analytics.
 * `TrainingEvents` maps each topic to its data and is merged into the application's own map of
 * topics. Callers go through `trackTraining`, which ties the data to the topic at compile time,
 * and `driveFields` prepares the data of a drive.
 */
import type { Drive } from '../clients/engine/drives.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'

export type PresetType = 'colour' | 'bw'

/**
 * The ID is optional, so an event of a run can also be sent without one.
 */
interface OfRun {
  style_creation_id?: string
}
/**
 * For events about one style, where the style ID is required while the ID of the run stays
 * optional.
 */
interface OfStyle extends OfRun {
  style_id: string
}
interface FoundImages extends OfRun {
  total_available_images: number
}

/** Usage events about finding catalogs and training styles automatically. */
interface TrainingEvents {
  /**
   * A record over these names requires all five counts, so leaving one out fails to compile.
   */
  asc_catalog_discovery_filtered: Record<
    'total_filtered' | 'resource_fork_count' | 'quorrin_test_count' | 'sample_catalog_count' | 'imagenai_count',
    number
  >
  style_catalogs_discovered: {
    num_catalogs: number
    num_new_catalogs: number
    discovery_source: 'merged' | 'fast' | 'drive_scan'
  }
  style_begin_index_catalog: {
    index_id: string
    index_batch_id: string
    index_requested_at: number
    catalog_name: string
    catalog_path: string
    external_volume: boolean
  }
  /**
   * Accepts any fields, so the compiler does not check what is sent for the two drive topics.
   * Their content is decided by `driveFields`.
   */
  drive_mounted: Record<string, unknown>
  drive_unmounted: Record<string, unknown>
  /**
   * Does not use `OfStyle`, because the style ID may be missing here.
   */
  style_manually_add_catalog: OfRun & { style_id?: string }
  style_manually_add_catalog_outcome: OfRun & { style_id?: string; catalog_added_count: number }

  asc_batched_indexing_started: { batch_size: number; discovery_timeout_ms?: number }
  asc_batched_discovery_completed: { total_catalogs_discovered: number; timed_out: boolean; elapsed_ms: number }
  /**
   * Null has to be passed explicitly when there is no time; the fields cannot be left out.
   */
  asc_batched_sorting_completed: { catalog_count: number; oldest_mtime: string | null; newest_mtime: string | null }
  asc_batched_index_batch_started: { batch_index: number; batch_size: number; catalog_paths: readonly string[] }
  asc_batched_index_batch_completed: { batch_index: number; elapsed_ms: number; total_images_indexed: number }
  asc_batched_threshold_check: {
    batch_index: number
    total_available: number
    total_available_bw: number
    /**
     * Here and in the events below, lists are readonly, so callers can pass their own readonly
     * arrays without copying them.
     */
    preset_types: readonly PresetType[]
    min_color_threshold: number
    min_bw_threshold: number
    passed: boolean
  }
  asc_batched_indexing_completed: {
    final_status: 'ready' | 'insufficient'
    total_batches: number
    total_elapsed_ms: number
    total_catalogs_indexed: number
    total_images_available: number
    total_images_available_bw: number
  }

  asc_clustering_started: OfRun & {
    num_catalogs: number
    preset_types: readonly PresetType[]
    history_step_filter: string
  }
  asc_clustering_result_received: OfRun & { num_clusters: number; cluster_sizes: readonly number[] }
  asc_clustering_completed: OfRun & { style_ids: readonly string[]; num_styles_created: number }

  asc_start_analyzing: OfRun
  asc_start_preprocessing: OfRun & { style_ids: readonly string[] }
  asc_start_uploading: OfRun & { style_ids: readonly string[] }
  asc_start_training: OfRun & { style_ids: readonly string[] }

  asc_insufficient_images: FoundImages & {
    color_images: number
    bw_images: number
    preset_types: readonly PresetType[]
    min_required_color: number
    min_required_bw: number
    num_catalogs_indexed: number
    num_catalogs_with_errors: number
  }
  asc_insufficient_images_timeout: OfRun
  asc_offline_error: OfRun
  asc_could_not_create_presets: OfRun & { error_message: string | null }
  asc_all_styles_trained: OfRun & { style_ids: readonly string[] }
  asc_drive_mounted_while_on_insufficient_images: FoundImages

  style_training_progress: OfStyle & {
    style_training_status: string
    style_image_count: number
    style_processed_image_count: number
    style_uploaded_image_count: number
    /**
     * Both estimates may be left out, while the status and the three image counts are required.
     */
    step_estimated_time_remaining?: number
    step_hard_coded_estimage_per_image?: number
  }
  style_training_complete: OfStyle & { style_image_count: number }
  style_training_failed: OfStyle & { style_image_count: number }
  style_opened: { style_id: string }
  style_closed: { style_id: string }
  style_correction_upload_completed: {
    style_id: string
    image_count: number
    sharelink_id: string
    asset_location_id: string
  }
  enable_edit_with_downloaded_preset_set: { preset_id: string }
}
/**
 * Merging works because `EventDataByTopic` is an interface, which a type alias would not allow. It
 * affects types only and adds nothing at run time.
 */
declare module '../core/analyticsTopics.ts' {
  interface EventDataByTopic extends TrainingEvents {}
}

/**
 * The topic selects the type of the data: `style_opened` accepts a `style_id` and nothing else in
 * an object literal. The copy is shallow, so lists inside are still shared with the caller.
 * Property names are sent unchanged, so renaming one in the types changes what analytics receives.
 */
export const trackTraining = <Topic extends keyof TrainingEvents>(topic: Topic, data: TrainingEvents[Topic]): void =>
  trackAnalyticsEvent({ topic, data: { ...data } })

/**
 * Lists the fields one by one, so a new field of `Drive` is not sent until it is added here. The
 * names of the mount point and the drive are included.
 */
export const driveFields = (drive: Drive) => ({
  drive_is_internal: drive.driveIsInternal,
  drive_protocol: drive.driveProtocol,
  drive_vendor: drive.driveVendor,
  drive_model: drive.driveModel,
  drive_capacity: drive.driveCapacity,
  available_bytes: drive.availableBytes,
  drive_media_uuid: drive.driveMediaUuid,
  drive_volume_uuid: drive.driveVolumeUuid,
  drive_type: drive.driveType,
  mount_point: drive.mountPoint,
  mount_name: drive.mountName,
  drive_name: drive.driveName,
})
