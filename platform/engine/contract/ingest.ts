import { type Document, type Done, operation, type Params, type Resource } from './documents.ts'
import type { FileResource } from './files.ts'
import type { ShotInformation } from './images.ts'

/**
 * Why an ingest was interrupted. "unreadable": all else has arrived; once more "resume", and the shoot opens without the
 * photographs that the card does not give.
 */
export type IngestProblem = 'cardAway' | 'diskFull' | 'folderAway' | 'unreadable'

/** Cards and folders that were ordered together have one status: Complete when all of them are. */
export interface IngestAttributes {
  status: 'Copying' | 'Interrupted' | 'Complete'
  assets_processed: number
  total_asset_count: number
  /** Of a complete one: those that lay in the shoot before, and were not copied again. */
  assets_there?: number
  /** Absent when the engine ended meanwhile. */
  problem?: IngestProblem
  /** Paths on the card, without extension. */
  unreadable?: string[]
  renameFiles: boolean
  is_for_existing_project: boolean
  /** Milliseconds since 1970. */
  started_at: number
}
/** Its project is a relationship. */
export type IngestResource = Resource<'ingest', IngestAttributes>

/** A photograph on a card: its path without extension, its files included beside it. */
export type IngestAsset = Resource<'asset', { path: string }>

/** Copies from one folder or card. */
export interface IngestOrder {
  destination: string
  source: string
  /** All files directly into the destination. */
  flatten: boolean
  renameFiles: boolean
  project_name: string
  copy_duplicates: boolean
  backup_destinations?: string[]
}
/** `meta` of the refusal of an ingest that does not fit. */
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
/** What was photographed in one go. Times are those of the camera, without a zone: "2025-05-03T14:03:11". */
export type IngestSession = Resource<
  'session',
  { start_time: string; end_time: string; count: number; time_gap_hours: number }
>

/** Folders of a card that are damaged, below what was listed: their photographs are missing in the answer. */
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
   * A new project is among `included`; one whose folder is that of a shoot adds to that. Events tell how far the copies
   * are. Of the photographs only the paths are read: all that lies on the card under their names is copied.
   */
  startIngest: operation<
    { body: { data: Resource<'ingest', IngestOrder>[]; included: Resource[] } },
    Document<IngestResource[], Resource, { ingest_size?: number }>
  >('POST', '/ingest', { isSlow: true, isLarge: true }),
  /** Finished ones too, until the page has opened their shoot and deletes them. */
  getIncompleteIngestions: operation<{}, Document<IngestResource[]>>('GET', '/ingest/incomplete'),
  /** Images that have been copied into a project and are to be renamed, as long as their ingests are on the list. */
  listIngestedAssets: operation<Params<'project'>, Document<{ type: 'asset'; id: string }[]>>(
    'GET',
    '/ingest/:project/assets',
  ),
  /** By the id of the ingest or of its project. Only what is missing is copied. 409: the card is not there. */
  resumeIncompleteIngestion: operation<Params<'ingest'>, Done>('GET', '/ingest/:ingest/resume'),
  /** Ends the copies; what has arrived stays. Of a finished one the backups go on. */
  deleteIncompleteIngestion: operation<Params<'ingest'>, Done>('DELETE', '/ingest/:ingest'),
  /** What the backups of a shoot miss is told to each page that begins to listen, until then. */
  markBackupRead: operation<Params<'project'>, Done>('DELETE', '/ingest/:project/backup'),
  getIngestMetadata: operation<
    { body: { data: IngestAsset; included: FileResource[] } },
    Document<Resource<'metadata', ShotInformation>>
  >('PATCH', '/ingest/metadata', { isSlow: true }),
} as const
