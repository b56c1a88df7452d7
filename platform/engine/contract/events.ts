import type { Document, Resource } from './documents.ts'
import type { AssetAttributes, AssetResource, DuplicateGroupResource, SceneResource } from './images.ts'
import type { IngestResource } from './ingest.ts'
import type { DriveAttributes, LoadStatus } from './machine.ts'
import type { ProjectResource } from './projects.ts'

type Of<Attributes> = Document<Resource<string, Attributes>>

/** The server-sent events of GET /events, keyed by name. */
export interface EngineEvents {
  /**
   * An image has new pictures: those from its scan, and later sharper ones for some RAW files. Everything fetched
   * before is out of date each time.
   */
  asset_preview_generated: Document<
    Resource<string, { picture: number }>,
    Resource,
    { processing_time_ms: number; style_id?: string }
  >
  /**
   * With a rating, the event carries everything that was read from the files, again whenever other programs have
   * changed a decision, and when the engine knew that (`known_at`, in milliseconds). Otherwise it carries only
   * `hot_point` and `rotation`, also when an image is turned before more is known about it.
   */
  asset_status_changed: Document<
    Resource<string, Partial<AssetAttributes> & { status: number }>,
    Resource,
    { known_at: number }
  >
  /** The id is the mount path. */
  drive_mounted: Of<Mount>
  drive_unmounted: Of<Mount>
  project_asset_added: Document<AssetResource, SceneResource | DuplicateGroupResource>
  /** Nothing was done to `count` photographs, because other files have their names now. */
  project_files_changed: Of<{ count: number }>
  project_metadata_read: Document<{ id: string; type: string }, Resource, { processing_time_ms: number }>
  project_shoot_type_classified: Document<ProjectResource>
  project_status_changed: Document<ProjectResource, Resource, { errors?: { title: string }[] }>
  scene_ready: Document<SceneResource[]>
  /** All stacks of the project. An image that is in none of them is single. */
  duplicate_groups_ready: Document<null, DuplicateGroupResource, { project_id: string }>
  duplicate_group_created: Document<DuplicateGroupResource>
  duplicate_group_updated: Of<{
    primary_asset_id: string
    member_asset_ids: string[]
    removed_asset_ids: string[]
  }>
  duplicate_group_deleted: Of<{ asset_ids: string[] }>
  movecopy_progress: Of<{ request_id: string; completed: number; failed: number; total: number }>
  /** The id is that of the request. */
  movecopy_complete: Of<{ copied: Record<string, string>; moved: string[]; failed: Record<string, string> }>
  capability_requested_unavailable: Of<{}>
  capability_changed: Of<{ available: boolean }>
  scan_model_changed: Of<{ load_status: LoadStatus }>

  ingest_status_changed: Document<IngestResource>
  /** The id is the project's. With any other status, the backup is still running. */
  ingest_backup_status_changed: Of<{
    status: 'Complete' | 'CompletedWithErrors' | 'Failed' | 'Interrupted' | (string & {})
    assets_backed_up: number
    total_backups: number
    num_destinations: number
    /** Counts what the backups of all cards of the shoot miss, unless somebody has read it before. */
    failed_files: number
    failed_destinations: string[]
    /** The status was reported before, but nobody has confirmed reading it. */
    is_reminder?: true
  }>
  /** The id is the project's. */
  ingest_backups_skipped: Of<{ skipped_destinations: string[] }>

  /** The id is that of the index. */
  lrcat_index_start: Of<
    CatalogIndex & {
      catalog_root_folder_paths: string[]
      catalog_folder_count: number
      catalog_collection_count: number
      total_image_count: number
      total_starred_images: number
      total_colored_images: number
      total_flag_images: number
      /** Counts the steps, keyed by the program that made them. */
      [steps: `history_step_count_${string}`]: number
    }
  >
  lrcat_index_progress: Of<
    CatalogIndex & { scanned_image_count: number; available_image_count: number; total_image_count: number }
  >
  lrcat_index_completed: Of<
    CatalogIndex & {
      succeeded: boolean
      reason?: string
      reason_detail?: string
      total_image_count: number
      available_image_count: number
      analytics_catalogs_image_count: number
      analytics_catalogs_available_image_count: number
      analytics_edited_images_count: number
      analytics_exports_and_edited_images_count: number
    }
  >

  // The ids of these events are those of styles.
  edit_training_preprocessing_progress: Of<{ processed: number; total: number; remaining_seconds: number }>
  edit_training_upload_progress: Of<{ uploaded: number; total: number; remaining_seconds: number }>
  edit_upload_completed: Of<{ upload_succeeded: boolean }>
  edit_model_download_progress: Of<{ downloaded_bytes: number; total_bytes: number }>
  edit_model_download_completed: Of<{ download_succeeded: boolean }>
  edit_correction_upload_completed: Of<{ image_count: number; sharelink_id: string; asset_location_id: string }>
  edit_inference_progress: Document<Resource<string, EditedImage>[]>
  edit_inference_increment: Of<EditedImage>
  edit_inference_completed: Document<
    Resource<string, { inference_succeeded: boolean; total_images_rotated: number; is_cancelled?: boolean }>,
    Resource,
    { errors?: { title: string }[] }
  >

  apply_snapshots_progress: Of<{
    state:
      | 'starting'
      | 'waiting_for_import'
      | 'waiting_for_lightroom'
      | 'applying_snapshots'
      | 'completed'
      | 'cancelled'
    processed: number
    total: number
    /** Error messages, keyed by file path. */
    errors?: Record<string, string>
    error?: string
  }>

  // These events are only for statistics.
  edit_image_processed: Of<ExportedEdit & { sharelink_id: string; training_type: string }>
  edit_image_exported_from_lightroom: Of<ExportedEdit & { is_correction: boolean }>
  /** The id is the catalog's path. */
  edit_correction_collection_completed: Of<{
    succeeded: boolean
    correction_count: number
    duration_ms: number
  }>
}

/** Messages of the socket `/analytics_ws`, keyed by topic. They are only for statistics. */
export interface AnalyticsMessages {
  scan_done: { project_id: string; image_count: number; ms: number }
}

interface Mount {
  type: DriveAttributes['drive_type']
  volume_name: string
}
interface CatalogIndex {
  lrcat_file: string
  batch_id: string
  requested_at: number
  indexing_duration_in_seconds: number
  total_duration_in_seconds: number
}
interface ExportedEdit {
  develop_settings: Record<string, unknown>
  exif_data: Record<string, unknown>
  asset_id: string
  style_id: string
}
/** The result of a style for one image. */
export interface EditedImage {
  file: string
  inference_succeeded: boolean
  image_inference_id: string
  total_asset_count: number
  successful_asset_count: number
  failed_asset_count: number
  inference_id: string
  project_id: string
  color_temp: number
  tint: number
  exposure: number
  contrast: number
  blacks: number
  whites: number
  shadows: number
  highlights: number
  auto_level_apply: boolean
  auto_level_value: number
  cluster_index: number
}
