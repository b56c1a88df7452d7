import type { CatalogFilters } from './catalogs.ts'
import { type Done, operation, type Query } from './documents.ts'

export interface StyleRef {
  style_id: string
  model_id?: string
}

/** The engine treats "no style" as a style. */
export const nilStyleId = '00000000-0000-0000-0000-000000000000'

/** The names of the maker's own styles that are offered first. */
export const DEFAULT_STYLE_NAMES = { colour: 'Orvelle Natural', bw: 'Orvelle Monochrome' } as const

export interface EngineStyle {
  id: string
  name: string
  preset_type: 'colour' | 'bw'
  allow_corrections: boolean
  author?: string
  status: 'Incomplete' | 'Preprocessing' | 'Uploading' | 'Training' | 'Complete' | 'Failed' | 'Unknown'
  image_count: number
  created_at: string
  updated_at: string
  model_id: string | null
  bundled: boolean
  model_downloaded: boolean
  correction_count: number
  revision: number
  purchased_preset_slug?: string
  description?: string
  links?: string[]
  /** For styles that were found in the photographer's edits: the larger their share of the work, the higher. */
  cluster_score?: number
  /** The style continues learning when this folder can be reached again. */
  missing_folder?: string
  /** Too few of the edits show what the photographer does to the white balance. */
  keeps_white_balance?: boolean
  locked?: boolean
}

/** The images of a catalog that a style learns from. Without lists, it is the whole catalog. */
export interface TrainingCatalog {
  lrcat_path: string
  folder_ids?: (string | number)[]
  collection_ids?: (string | number)[]
  filters: CatalogFilters
}
export interface Training {
  style_id: string
  lrcats: TrainingCatalog[]
  style_cover?: { lrcat: string; item_type: 'Folder' | 'Collection'; item_id: string | number }
}

export const styleOperations = {
  listStyles: operation<Query<{ download_models?: boolean; reap_style_covers?: boolean }>, EngineStyle[]>(
    'GET',
    '/edit/style',
    { isSignedIn: true, isSlow: true },
  ),
  /** Creates a style of the photographer's own, still without images. */
  createStyle: operation<{ query: { name: string } }, EngineStyle>('POST', '/edit/style', {
    isSignedIn: true,
    isSlow: true,
  }),
  updateStyle: operation<{ body: { style_id: string; id?: string; name?: string; locked?: boolean } }, Done>(
    'PATCH',
    '/edit/style',
    { isSignedIn: true, isSlow: true },
  ),
  /** The maker's styles cannot be deleted or changed. */
  deleteStyle: operation<{ query: { style_id: string } }, Done>('DELETE', '/edit/style', {
    isSignedIn: true,
    isSlow: true,
  }),
  /** A hint that these pictures may be needed next. */
  prepareStyles: operation<{ body: { asset_id: string; styles: StyleRef[] } }, Done>('POST', '/pre_edit/prerender'),
  downloadStyleModel: operation<{ query: { style_id: string; forceDownload?: boolean } }, Done>(
    'POST',
    '/edit/style/download_model',
    { isSignedIn: true, isSlow: true },
  ),

  /** Returns the catalogs that the style last learned from. */
  listTrainingCatalogs: operation<{ query: { style_id: string } }, (TrainingCatalog & { image_count: number })[]>(
    'GET',
    '/edit/style/lrcats',
    { isSlow: true },
  ),
  /** Answers at once. Events report the progress. */
  trainStyle: operation<{ body: Training }, Done>('POST', '/edit/lrcat/submit', { isSignedIn: true, isSlow: true }),
  countTrainingImages: operation<{ body: Training }, { lrcats: { lrcat_path: string; image_count: number }[] }>(
    'POST',
    '/edit/lrcat/submit/dry_run',
    { isSignedIn: true, isSlow: true },
  ),
  submitCorrections: operation<{}, Done>('POST', '/edit/correction/submit', { isSignedIn: true, isSlow: true }),
  resumeUploads: operation<{}, Done>('POST', '/edit/resume_interrupted_uploads', { isSignedIn: true, isSlow: true }),
  listImageIds: operation<{ body: unknown }, Record<string, unknown>>('POST', '/edit/orvelle_image_ids', {
    isSlow: true,
  }),

  /** Answers at once. Each file and each style gets an event. */
  editImages: operation<
    {
      body: {
        styles: { style_id: string; sharelink_id?: string; snapshot_info?: { name: string }; camera_raw?: true }[]
        files: string[]
        /**
         * For each file, the style in which it opens, or null to leave it as it is. All other styles become snapshots,
         * except those with `camera_raw`. If the list is missing, every file opens in the style with `camera_raw`.
         */
        opens_in?: (string | null)[]
        online: boolean
        force_model_download: boolean
        should_perform_auto_rotation: boolean
      }
    },
    Done
  >('POST', '/edit/infer'),
  cancelEdit: operation<{ query: { style_id: string } }, Done>('POST', '/edit/cancel_inference'),
  applySnapshots: operation<
    {
      body: {
        snapshot_name: string
        styles?: { style_id: string; snapshot_name: string }[]
        project_id?: string
        files: string[]
        catalog_path: string
      }
    },
    Done
  >('POST', '/edit/apply_snapshots'),
  cancelApplySnapshots: operation<{}, Done>('DELETE', '/edit/apply_snapshots'),
} as const
