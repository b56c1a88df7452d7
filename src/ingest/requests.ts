import type { EngineError, Resource, UnreadFolders } from '../../platform/engine/contract.ts'
import { request } from '../clients/engine/request.ts'
import { type RequestError, type RequestResult, toEngineErrorItems } from '../clients/engine/result.ts'
import { lastPathSegment } from '../core/fileNames.ts'
import type { IngestPayload } from '../projects/model/creation.ts'
import { normalizeIncompleteIngestion } from '../projects/model/normalize.ts'
import type { IncompleteIngestion } from '../projects/model/project.ts'
import { toast } from '../ui/toasts/toast.ts'
import { type CardImage, cardImages } from './model/cardImages.ts'
import { type IngestSession, normalizeIngestSessions } from './model/sessions.ts'

export interface IngestOptions {
  generatePreviews: boolean
  projectName?: string
  /** The shoot to which the photographs are added. Without it, a new one is created. */
  projectId?: string
}
type IngestResult =
  | { error: null; ingestSize?: number; ingestions: IncompleteIngestion[] }
  /** `items` is present if the engine gives the exact reasons. */
  | { error: RequestError | { items: EngineError[] } }

/** Before it answers, the engine looks up tens of thousands of photographs on the card. */
const ANSWERS_WITHIN_MS = 600_000

/** Starts copying. The engine reports the progress with events. */
export async function ingest(
  { orders, backups, copyDuplicates, renameFiles }: IngestPayload,
  { generatePreviews, projectName = '', projectId }: IngestOptions,
): Promise<IngestResult> {
  const project = projectId ?? crypto.randomUUID()
  const newProject: Resource = {
    type: 'project',
    id: project,
    attributes: { name: projectName, path: orders[0]?.destination, generate_previews: generatePreviews },
  }
  const body = {
    data: orders.map(({ source, destination, flatten, paths }) => ({
      type: 'ingest' as const,
      id: crypto.randomUUID(),
      attributes: {
        destination,
        source,
        flatten,
        renameFiles,
        project_name: projectName,
        copy_duplicates: copyDuplicates,
        ...(backups.length && { backup_destinations: [...backups] }),
      },
      relationships: {
        project: { data: { type: 'project', id: project } },
        assets: { data: paths.map((path, at) => ({ type: 'asset', id: String(at), attributes: { path } })) },
      },
    })),
    included: projectId ? [] : [newProject],
  }
  const { data, error } = await request('startIngest', { body }, { timeout: ANSWERS_WITHIN_MS })
  if (error) return { error: toEngineErrorItems(error) }
  return { error: null, ingestSize: data.meta?.ingest_size, ingestions: data.data.map(normalizeIncompleteIngestion) }
}

/** Returns the photographs on a card or in a folder. */
export async function listCardImages(path: string, signal: AbortSignal): Promise<RequestResult<CardImage[]>> {
  const answer = await request(
    'listIngestFiles',
    { query: { _path: path, _metadata: false } },
    { signal, timeout: LISTS_WITHIN_MS },
  )
  if (answer.error) return answer
  const { data, included, meta } = answer.data
  showUnreadFolders(meta)
  return { data: [...cardImages(data, included).values()] }
}

/** Returns the sessions on a card: a new one starts after a break of `gapMinutes`. */
export async function getIngestSessions(
  path: string,
  gapMinutes: number,
  signal: AbortSignal,
): Promise<RequestResult<IngestSession[]>> {
  const query = { _path: path, _time_gap_minutes: gapMinutes }
  const answer = await request('listIngestSessions', { query }, { signal, timeout: LISTS_WITHIN_MS })
  if (answer.error) return answer
  showUnreadFolders(answer.data.meta)
  return { data: normalizeIngestSessions(answer.data) }
}

/**
 * Reports folders that could not be read. Otherwise a photographer who copies everything shown, and then formats the
 * card, would lose their photographs.
 */
function showUnreadFolders({ unreadable }: UnreadFolders = { unreadable: [] }): void {
  for (const folder of unreadable) {
    const values = { name: lastPathSegment(folder) }
    toast.error({ messageId: 'ingest.toast.originFailed', values }, { id: folder, persistent: true })
  }
}
/** Every file of a full card is opened, which takes long in a slow reader. */
const LISTS_WITHIN_MS = 600_000
