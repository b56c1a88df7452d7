import { type Document, type Done, operation, type Params, type Resource } from './documents.ts'
import type { FileResource } from './files.ts'
import type { ShotInformation } from './images.ts'

/**
 * Why an ingest was interrupted. "unreadable" means that everything else has arrived. After one more "resume", the
 * shoot opens without the photographs that cannot be read from the card.
 */
export type IngestProblem = 'cardAway' | 'diskFull' | 'folderAway' | 'unreadable'

/** Cards and folders that were ordered together share a status. It is "Complete" when all of them are. */
export interface IngestAttributes {
  status: 'Copying' | 'Interrupted' | 'Complete'
  assets_processed: number
  total_asset_count: number
  /** For a complete ingest: the photographs that were in the shoot before, and were not copied again. */
  assets_there?: number
  /** Missing if the engine ended during the ingest. */
  problem?: IngestProblem
  /** Paths on the card, without extension. */
  unreadable?: string[]
  renameFiles: boolean
  is_for_existing_project: boolean
  /** Milliseconds since 1970. */
  started_at: number
}
/** The project is a relationship. */
export type IngestResource = Resource<'ingest', IngestAttributes>

/** A photograph on a card. `path` has no extension, and the files are included in the document. */
export type IngestAsset = Resource<'asset', { path: string }>

/** An order to copy from one folder or card. */
export interface IngestOrder {
  destination: string
  source: string
  /** Whether all files go directly into the destination, without subfolders. */
  flatten: boolean
  renameFiles: boolean
  project_name: string
  copy_duplicates: boolean
  backup_destinations?: string[]
}
/** The `meta` of the refusal when the photographs of an ingest do not fit. */
export interface MissingSpace {
  space_required: number
  ingest_size: number
  insufficient_volumes: {
    path: string
    name?: string
    role: 'backup' | 'destination'
    reason: 'unavailable' | 'insufficient'
    free_bytes: number
    additional_bytes: number
  }[]
}
/** Photographs that were taken without a long pause. Times are the camera's, without a zone: "2025-05-03T14:03:11". */
export type IngestSession = Resource<
  'session',
  { start_time: string; end_time: string; count: number; time_gap_hours: number }
>

/** Damaged folders on a card, relative to the listed one. Their photographs are missing in the answer. */
export interface UnreadFolders {
  unreadable: string[]
}

export const ingestOperations = {
  listIngestFiles: operation<
    { query: { _path: string; _metadata: boolean } },
    Document<IngestAsset[], FileResource, UnreadFolders>
  >('GET', '/ingest/list', { isSlow: true }),
  listIngestSessions: operation<
    { query: { _path: string; _time_gap_minutes: number } },
    Document<IngestSession[], IngestAsset | FileResource, UnreadFolders>
  >('GET', '/ingest/sessions', { isSlow: true }),
  /**
   * Starts copying. A new project is in `included`. If its folder is that of a shoot, the photographs are added to
   * that. Events report the progress. Only the paths of the photographs are used: all files with their names on the
   * card are copied.
   */
  startIngest: operation<
    { body: { data: Resource<'ingest', IngestOrder>[]; included: Resource[] } },
    Document<IngestResource[], Resource, { ingest_size?: number }>
  >('POST', '/ingest', { isSlow: true, isLarge: true }),
  /** Includes finished ingests, until the page has opened their shoot and deletes them. */
  getIncompleteIngestions: operation<{}, Document<IngestResource[]>>('GET', '/ingest/incomplete'),
  /** Returns images that were copied into a project and should be renamed, as long as their ingests are on the list. */
  listIngestedAssets: operation<Params<'project'>, Document<{ type: 'asset'; id: string }[]>>(
    'GET',
    '/ingest/:project/assets',
  ),
  /** Takes the id of the ingest or of its project, and copies only what is missing. 409: the card is not there. */
  resumeIncompleteIngestion: operation<Params<'ingest'>, Done>('GET', '/ingest/:ingest/resume'),
  /** Stops copying and keeps what has arrived. The backups of a finished ingest continue. */
  deleteIncompleteIngestion: operation<Params<'ingest'>, Done>('DELETE', '/ingest/:ingest'),
  /** Stops the reports about missing backups of a shoot, which each newly opened page would get. */
  markBackupRead: operation<Params<'project'>, Done>('DELETE', '/ingest/:project/backup'),
  getIngestMetadata: operation<
    { body: { data: IngestAsset; included: FileResource[] } },
    Document<Resource<'metadata', ShotInformation>>
  >('PATCH', '/ingest/metadata', { isSlow: true }),
} as const
