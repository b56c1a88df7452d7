/*
 * Carries one copy request from the payload to the store. `startIngest` flags the start as
 * pending, sends the orders through `ingest`, then either records the returned ingestions and
 * calls `onStart`, or lets `refusal` sort the error into a result the caller can show. Usage
 * events about the choice are sent only if the payload has a `choice`. The pending flag is cleared
 * on every way out.
 */
import type { MissingSpace } from '../../platform/engine/contract.ts'
import { backupDriveAnalytics, destinationDriveType } from '../analytics/driveTypes.ts'
import { trackIngest } from '../analytics/events/ingest.ts'
import { getDriveInfo } from '../clients/engine/drives.ts'
import { log, reportError } from '../core/log.ts'
import { appStore } from '../core/store.ts'
import { selectFilenameFormula } from '../preferences/select.ts'
import { currentProjectCreationId } from '../projects/creation.ts'
import type { IngestPayload } from '../projects/model/creation.ts'
import type { IncompleteIngestion } from '../projects/model/project.ts'
import { readProjects } from '../projects/requests.ts'
import { clearIngestStarting, ingestionsStarted, setIngestStarting } from '../projects/state.ts'
import { countImages } from './model/payload.ts'
import { type IngestOptions, ingest } from './requests.ts'

export type IngestStart =
  | { type: 'started' }
  /** Another copy into the same shoot is running, and only one can run at a time. */
  | { type: 'alreadyRunning' }
  | { type: 'noRoom'; space: MissingSpace }
  | { type: 'failed' }

interface IngestOrder extends IngestOptions {
  payload: IngestPayload
  /**
   * Stored with each ingestion, and also decides which text is logged when the start fails.
   */
  quickIngest?: IncompleteIngestion['quickIngest']
  /** Called when copying has started, to open a tab for it. */
  onStart: (projectId: string) => void
}

/** Starts copying, and records the start in the store. The caller must show errors to the photographer. */
export async function startIngest({ payload, quickIngest, onStart, ...options }: IngestOrder): Promise<IngestStart> {
  const drives = getDriveInfo() // runs in parallel, so that nobody has to wait for it
  // Not awaited, so tracking never delays the copy. The choice is reported even if the engine then
  // refuses.
  if (payload.choice) void trackIngestChoice(payload, drives)
  const formula = selectFilenameFormula(appStore.getState()) // may be changed for the next client meanwhile
  // Must be paired with the `finally` below, which also runs on the early return for a refusal.
  // Nothing is caught here, so an exception still reaches the caller after the flag is cleared.
  appStore.dispatch(setIngestStarting({ since: Date.now() }))
  try {
    const answer = await ingest(payload, options)
    if (answer.error)
      return refusal(answer.error, payload, quickIngest ? 'Quick ingest failed:' : 'An ingest could not be started')
    const startedAt = Date.now()
    const { ingestSize: ingestSizeBytes, ingestions } = answer
    // `ingest` puts all orders of a request into one project, so the first ingestion is enough to
    // know its id.
    const { projectId = '' } = ingestions[0] ?? {}
    if (payload.choice)
      trackIngest('ingestion_started', {
        project_creation_id: currentProjectCreationId ?? '',
        project_image_count: countImages(payload),
        trigger: 'task_completion',
      })
    const backups = backupDriveAnalytics(payload.backups, (await drives) ?? [])
    // Dispatched before `onStart`, so the ingestions are already in the store when the tab opens.
    // All of them get the same start time, size and formula.
    appStore.dispatch(
      ingestionsStarted(
        ingestions.map(one => ({ ...one, startedAt, ingestSizeBytes, ...backups, quickIngest, formula })),
      ),
    )
    // Only a new shoot requires the projects to be read again. A failure here is just logged,
    // because the copy is already running and its tab must still open.
    const unread = options.projectId ? undefined : await readProjects()
    if (unread) log.warn('Projects refresh after ingest start failed:', unread)
    onStart(projectId)
    return { type: 'started' }
  } finally {
    appStore.dispatch(clearIngestStarting())
  }
}

type Refusal = NonNullable<Awaited<ReturnType<typeof ingest>>['error']>

/**
 * The order of the checks matters: a conflict in any item wins over missing space, and only what
 * remains is logged and reported as a failure.
 */
function refusal(error: Refusal, payload: IngestPayload, logged: string): IngestStart {
  const items = 'items' in error ? error.items : []
  if (items.some(({ status }) => Number(status) === 409)) return { type: 'alreadyRunning' }
  // Only the first item is searched for the space details. The defaults cover an error without
  // items and an item without `meta`; both end as `failed`.
  const [{ meta = {} } = {}] = items
  if ('insufficient_volumes' in meta) return { type: 'noRoom', space: meta as unknown as MissingSpace }
  log.error(logged, error)
  // The orders are replaced by their number, so a report does not carry the path of every
  // photograph.
  reportError(new Error('Failed to run ingestion'), { payload: { ...payload, orders: payload.orders.length }, error })
  return { type: 'failed' }
}

async function trackIngestChoice(
  { orders, choice }: IngestPayload,
  drives: ReturnType<typeof getDriveInfo>,
): Promise<void> {
  // Reads the first order only, since `ingestPayload` gives all orders the same destination.
  // Without drive information, an empty list is used.
  const destination_drive_type = destinationDriveType(orders[0]?.destination ?? '', (await drives) ?? [])
  const project_creation_id = currentProjectCreationId ?? ''
  trackIngest('ingest_user_selection', {
    ...choice,
    destination_drive_type,
    project_creation_id,
    project_image_count: 0,
  })
}
