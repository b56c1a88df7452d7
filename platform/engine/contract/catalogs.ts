import { type Done, operation } from './documents.ts'

/** The filters that decide which images of a catalog count. An empty list filters nothing. */
export interface CatalogFilters {
  color_labels?: ('NoColor' | 'Red' | 'Yellow' | 'Green' | 'Blue' | 'Purple')[]
  star_ratings?: ('NoStar' | 'OneStar' | 'TwoStars' | 'ThreeStars' | 'FourStars' | 'FiveStars')[]
  picked_status?: ('Unflagged' | 'Flagged' | 'Rejected')[]
  history_steps?: 'Edited' | 'EditedAndExported'
  file_or_smart_preview_exists?: boolean
  colour_type?: 'colour' | 'bw'
}
interface CatalogPart {
  id: string | number
  number_of_filtered_images: number
  /** Seconds since 2001-01-01 in universal time, or 0 for never. */
  last_edit_cf_absolute_time: number
  exists: boolean
}
export type CatalogFolder = CatalogPart & { absolute_path: string }
export type CatalogCollection = CatalogPart & { name: string }

type OfCatalogs = { body: { lrcat_paths: string[]; filters: CatalogFilters; style_id: string } }

export const catalogOperations = {
  getRecentCatalogs: operation<{}, { recent_catalogs?: string[] }>('GET', '/edit/lrcat/recent', { isSlow: true }),
  /** Newest first. */
  getLRLastCatalogImports: operation<
    { body: { lrcat_path: string; limit: number } },
    { import_date: string; image_count: number }[]
  >('POST', '/edit/lrcat/import_history', { isSlow: true }),
  countImportedFiles: operation<{ body: { lrcat_path: string; files: string[] } }, { imported_files_count: number }>(
    'POST',
    '/edit/lrcat/imported_files',
    { isSlow: true },
  ),
  /** Answers at once. `lrcat_index_completed` always follows. */
  indexCatalog: operation<
    {
      body: {
        lrcat_path: string
        index_id: string
        index_batch_id: string
        requested_at: number
        catalogs_image_count_filter_options: CatalogFilters
        catalogs_available_image_count_filter_options: CatalogFilters
        catalogs_edited_image_count_filter_options: CatalogFilters
        catalogs_exports_and_edited_image_count_filter_options: CatalogFilters
      }
    },
    Done
  >('POST', '/edit/lrcat/build_index'),
  /** Returns folders, keyed by catalog path. */
  listCatalogFolders: operation<OfCatalogs, Record<string, CatalogFolder[]>>('POST', '/edit/lrcat/folders/bulk', {
    isSlow: true,
  }),
  listCatalogCollections: operation<OfCatalogs, Record<string, CatalogCollection[]>>(
    'POST',
    '/edit/lrcat/collections/bulk',
    { isSlow: true },
  ),

  installLightroomClassicPlugin: operation<{}, Done>('POST', '/rureruzer/install', { isSlow: true }),
  uninstallLightroomClassicPlugin: operation<{}, Done>('POST', '/rureruzer/uninstall', { isSlow: true }),
  getPluginState: operation<{}, { secs_since_last_heartbeat?: number; lr_version?: string; current_catalog?: string }>(
    'GET',
    '/rureruzer/state',
  ),
  updateLRCSettings: operation<
    { body: { import_ui_should_include_subfolders: boolean; import_preview_build_quality: string } },
    Done
  >('POST', '/lightroom/settings'),
  getLRCImportSummary: operation<{ body: { catalog_path: string } }, Record<string, unknown>>(
    'POST',
    '/lightroom/summarize_import',
    { isSlow: true },
  ),
} as const
