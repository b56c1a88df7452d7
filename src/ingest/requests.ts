import type { EngineError, FileResource, IngestAsset, Resource } from '../../platform/engine/contract.ts'
import { request } from '../clients/engine/request.ts'
import { type RequestError, type RequestResult, toEngineErrorItems } from '../clients/engine/result.ts'
import { normalizeIngestion } from '../projects/model/normalize.ts'
import type { IncompleteIngestion } from '../projects/model/project.ts'
import { normalizeIngestSessions } from './model/sessions.ts'

/** A card or folder that is copied. */
export interface IngestOrigin {
  /** Photographs, each followed by its files. */
  files: readonly (IngestAsset | FileResource)[]
  destination: string
  source: string
  flatten: boolean
  renameFiles: boolean
  backupDestinations: readonly string[]
}
interface IngestOptions {
  copyDuplicates: boolean
  generatePreviews: boolean
  projectName?: string
  /** Of the shoot that the copies are added to; without it a new one begins. */
  projectId?: string
}
export type Ingestion = IncompleteIngestion & { renameFiles: boolean; isForExistingProject: boolean }
type IngestResult =
  | { error: null; ingestSize: number | null; result: Ingestion[] }
  /** `items` where the engine says what exactly is in the way. */
  | { error: RequestError | { items: EngineError[] }; ingestSize: null; result: null }

/** Begins to copy. Events tell how far it is. */
export async function ingest(origins: readonly IngestOrigin[], options: IngestOptions): Promise<IngestResult> {
  const { copyDuplicates, generatePreviews, projectName = '', projectId } = options
  const project = projectId ?? crypto.randomUUID()
  const photographsOf = ({ files }: IngestOrigin) => files.filter((file): file is IngestAsset => file.type === 'asset')
  const newProject: Resource = {
    type: 'project',
    id: project,
    attributes: { name: projectName, path: origins[0]?.destination, generate_previews: generatePreviews },
  }
  const { data, error } = await request('startIngest', {
    body: {
      data: origins.map(origin => ({
        type: 'ingest' as const,
        id: crypto.randomUUID(),
        attributes: {
          destination: origin.destination,
          source: origin.source,
          flatten: origin.flatten,
          renameFiles: origin.renameFiles,
          project_name: projectName,
          copy_duplicates: copyDuplicates,
          ...(origin.backupDestinations.length && { backup_destinations: [...origin.backupDestinations] }),
        },
        relationships: {
          project: { data: { type: 'project', id: project } },
          assets: { data: photographsOf(origin) },
        },
      })),
      included: [...origins.flatMap(({ files }) => files as readonly Resource[]), ...(projectId ? [] : [newProject])],
    },
  })
  if (error) return { error: toEngineErrorItems(error), ingestSize: null, result: null }
  const size = data.meta?.ingest_size
  return {
    error: null,
    ingestSize: typeof size === 'number' ? size : null,
    result: data.data.map((resource, at) => ({
      ...normalizeIngestion(resource),
      assetsProcessed: 0,
      totalAssetCount: photographsOf(origins[at]!).length,
      renameFiles: origins[at]!.renameFiles,
      isForExistingProject: projectId !== undefined,
    })),
  }
}

/** What was photographed on a card, divided where nothing was for a while. */
export async function getIngestSessions(
  path: string,
  timeGapMinutes = 120,
): Promise<RequestResult<ReturnType<typeof normalizeIngestSessions>>> {
  const answer = await request('listIngestSessions', { query: { _path: path, _time_gap_minutes: timeGapMinutes } })
  return answer.error ? answer : { data: normalizeIngestSessions(answer.data) }
}
