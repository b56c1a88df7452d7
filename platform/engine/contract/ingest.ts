import { type Document, type Done, operation, type Params, type Resource } from './documents.ts'
import type { FileResource } from './files.ts'
import type { ShotInformation } from './images.ts'

export interface IngestAttributes {
  status: 'Copying' | 'Interrupted' | 'Complete'
  assets_processed: number
  total_asset_count: number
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
export type IngestSession = Resource<
  'session',
  { start_time: string; end_time: string; count: number; time_gap_hours: number }
>

export const ingestOperations = {
  listIngestFiles: operation<{ query: { _path: string; _metadata: boolean } }, Document<IngestAsset[], FileResource>>(
    'GET',
    '/ingest/list',
    { isSlow: true },
  ),
  listIngestSessions: operation<
    { query: { _path: string; _time_gap_minutes: number } },
    Document<IngestSession[], IngestAsset | FileResource>
  >('GET', '/ingest/sessions', { isSlow: true }),
  /** A new project is among `included`. Events tell how far the copies are. */
  startIngest: operation<
    { body: { data: Resource<'ingest', IngestOrder>[]; included: Resource[] } },
    Document<IngestResource[], Resource, { ingest_size?: number }>
  >('POST', '/ingest', { isSlow: true }),
  listIncompleteIngests: operation<{}, Document<IngestResource[]>>('GET', '/ingest/incomplete'),
  /** By the id of the ingest or of its project. */
  resumeIngest: operation<Params<'ingest'>, Done>('GET', '/ingest/:ingest/resume'),
  deleteIngest: operation<Params<'ingest'>, Done>('DELETE', '/ingest/:ingest'),
  getIngestMetadata: operation<
    { body: { data: IngestAsset; included: FileResource[] } },
    Document<Resource<'metadata', ShotInformation>>
  >('PATCH', '/ingest/metadata', { isSlow: true }),
} as const
