import type { EngineEvents } from '../../../platform/engine/contract.ts'
import type { AnalyticsEvent } from '../../core/analytics.ts'
import { isExternalVolumePath } from '../../core/fileNames.ts'

type Started = EngineEvents['lrcat_index_start']['data']
type Completed = EngineEvents['lrcat_index_completed']['data']

export const catalogScannedEvent = (start: Started): AnalyticsEvent => {
  const index = start.attributes
  return {
    topic: 'style_index_catalog_database_scanned',
    data: {
      ...indexFields(start),
      catalog_collection_count: index.catalog_collection_count,
      catalog_folder_count: index.catalog_folder_count,
      catalog_root_folder_paths: index.catalog_root_folder_paths,
      total_image_count: index.total_image_count,
      total_starred_images: index.total_starred_images,
      total_colored_images: index.total_colored_images,
      total_flag_images: index.total_flag_images,
      imagen_history_count: index.history_step_count_imagen,
      aftershoot_history_count: index.history_step_count_aftershoot,
    },
  }
}

export function catalogIndexedEvent(completed: Completed): AnalyticsEvent {
  const index = completed.attributes
  if (index.succeeded)
    return {
      topic: 'style_end_index_catalog',
      data: {
        ...indexFields(completed),
        total_image_count: index.total_image_count,
        available_image_count: index.available_image_count,
        catalogs_image_count: index.analytics_catalogs_image_count,
        catalogs_available_image_count: index.analytics_catalogs_available_image_count,
        edited_images_count: index.analytics_edited_images_count,
        exports_and_edited_images_count: index.analytics_exports_and_edited_images_count,
      },
    }
  const provider = cloudProviderPathPatterns.find(([pattern]) => pattern.test(index.lrcat_file))?.[1] ?? null
  return {
    topic: 'style_index_catalog_error',
    data: {
      ...indexFields(completed),
      reason: index.reason,
      reason_detail: index.reason_detail,
      is_hidden_catalog: isHiddenCatalogFile(index.lrcat_file),
      is_cloud_storage: provider !== null,
      cloud_provider: provider,
    },
  }
}

function indexFields({ id, attributes: index }: Started | Completed) {
  return {
    index_id: id,
    index_batch_id: index.batch_id,
    index_requested_at: index.requested_at,
    catalog_path: index.lrcat_file,
    catalog_name: nameOf(index.lrcat_file),
    external_volume: isExternalVolumePath(index.lrcat_file),
    time_taken_ms: Date.now() - index.requested_at,
    quorrin_total_duration_seconds: index.total_duration_in_seconds,
    quorrin_indexing_duration_seconds: index.indexing_duration_in_seconds,
  }
}

/** Folders that a cloud service synchronises. Catalogs in them are often incomplete. */
const cloudProviderPathPatterns = [
  [/[\\/]Dropbox[\\/]/i, 'dropbox'],
  [/[\\/]OneDrive[\\/]/i, 'onedrive'],
  [/[\\/]iCloud[\\/]/i, 'icloud'],
  [/[\\/]Mobile Documents[\\/]com~apple~CloudDocs[\\/]/i, 'icloud'],
  [/[\\/]Google Drive[\\/]/i, 'google_drive'],
] as const

const nameOf = (path: string) => path.split(/[\\/]/).at(-1)!
/** Whether a catalog file is hidden. This includes the side files that one system leaves on disks of others. */
const isHiddenCatalogFile = (path: string) => nameOf(path).startsWith('.')
