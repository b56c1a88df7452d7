import type { CatalogFilters } from './catalogs.ts'
import { type Done, operation, type Query } from './documents.ts'

export interface StyleRef {
  style_id: string
  model_id?: string
}

/** For the engine "no style" is a style of its own. */
export const nilStyleId = '00000000-0000-0000-0000-000000000000'

/** Names of the maker's own styles that are offered first. */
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
  /** Of those that were found in the photographer's edits: the more of their work it is, the higher. */
  cluster_score?: number
  /** It goes on learning when this folder can be reached again. */
  missing_folder?: string
  /** Too few of the edits that it has learned from tell what the photographer does to the white balance. */
  keeps_white_balance?: boolean
  locked?: boolean
}

/** A catalog's images that a style is trained with. Absent lists: the whole catalog. */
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
  /** Begins one of the photographer's own, which is still without images. */
  createStyle: operation<{ query: { name: string } }, EngineStyle>('POST', '/edit/style', {
    isSignedIn: true,
    isSlow: true,
  }),
  updateStyle: operation<{ body: { style_id: string; id?: string; name?: string; locked?: boolean } }, Done>(
    'PATCH',
    '/edit/style',
    { isSignedIn: true, isSlow: true },
  ),
  /** The maker's styles refuse it, as they do every change. */
  deleteStyle: operation<{ query: { style_id: string } }, Done>('DELETE', '/edit/style', {
    isSignedIn: true,
    isSlow: true,
  }),
  /** A hint: these pictures may be asked for next. */
  prepareStyles: operation<{ body: { asset_id: string; styles: StyleRef[] } }, Done>('POST', '/pre_edit/prerender'),
  downloadStyleModel: operation<{ query: { style_id: string; forceDownload?: boolean } }, Done>(
    'POST',
    '/edit/style/download_model',
    { isSignedIn: true, isSlow: true },
  ),

  /** What the style was trained with last. */
  listTrainingCatalogs: operation<{ query: { style_id: string } }, (TrainingCatalog & { image_count: number })[]>(
    'GET',
    '/edit/style/lrcats',
    { isSlow: true },
  ),
  /** Answers at once; events tell how far it is. */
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

  /** Answers at once; each file and each style is an event. */
  editImages: operation<
    {
      body: {
        styles: { style_id: string; sharelink_id?: string; snapshot_info?: { name: string }; camera_raw?: true }[]
        files: string[]
        /**
         * File by file: the one of the styles that it opens in, or null to leave it as it is. All others become snapshots, save
         * those with `camera_raw`. Absent: every file opens in the style with `camera_raw`.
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
