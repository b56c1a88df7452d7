/*
 * Asks the engine to have edits added as snapshots and follows the progress until there is a
 * result. The two functions are linked by `requested`: the first stores its request there, and the
 * second reads it to learn of a refusal. Progress events, a cancellation and a refused request all
 * end the same promise, and the first of them decides the outcome.
 */
import { engineEventBus } from '../../clients/engine/events.ts'
import { request } from '../../clients/engine/request.ts'
import type { RequestResult } from '../../clients/engine/result.ts'
import { log } from '../../core/log.ts'
import type {
  ProgramArguments,
  ShipHandler,
  ShipOperationContext,
  ShipOperationError,
  ShipOutcome,
  SnapshotArguments,
} from '../model/operations.ts'

/** The latest request. The operation that follows the plug-in must know if it was refused. */
let requested: Promise<RequestResult<unknown>> | undefined

/** Lets the plug-in in the editing program add the edits after the import. */
export async function requestApplySnapshots(
  { snapshot, snapshotStyles, projectId, filesToProcess }: ProgramArguments & ShipOperationContext,
  catalogPath: string,
  cause: 'drag-drop' | 'import',
): Promise<void> {
  // Stored before the first `await`, so an operation that starts right after this call already
  // finds it. Spreading the 0 of an empty style list or an empty project id adds no key to the
  // body.
  requested = request('applySnapshots', {
    body: {
      snapshot_name: snapshot ?? '',
      ...(snapshotStyles.length && {
        styles: snapshotStyles.map(({ id, name }) => ({ style_id: id, snapshot_name: name })),
      }),
      ...(projectId && { project_id: projectId }),
      files: filesToProcess.map(({ path }) => path),
      catalog_path: catalogPath,
    },
  })
  // A refusal is only logged here and not thrown.
  const { error } = await requested
  if (error) log.error(`Failed to apply snapshots after ${cause}`, error)
  else log.info(`Successfully applied snapshots after ${cause}`)
}

/** Tracks the plug-in until it has finished. */
export async function runApplySnapshotsOperation(
  given: SnapshotArguments & Parameters<ShipHandler<SnapshotArguments>>[0],
): Promise<ShipOutcome> {
  const { filesToProcess, onProgress, signal } = given
  let errors: Record<string, string> = {}
  const { promise: ended, resolve: end } = Promise.withResolvers<ShipOperationError | null>()
  const stop = engineEventBus.addTransformingListener('apply_snapshots_progress', event => {
    const { state, processed, total } = event
    // Replaced by each event and not merged, so the last event before the end decides which files
    // failed.
    errors = event.errors ?? {}
    if (state === 'waiting_for_import' || state === 'waiting_for_lightroom') onProgress({ subStatus: state })
    else if (state === 'applying_snapshots') onProgress({ current: processed, total, subStatus: state })
    else if (state === 'cancelled') end({ type: 'apply-snapshots-cancelled', payload: { processedCount: processed } })
    else if (state !== 'starting') end(event.error ? { type: 'apply-snapshots-failed', payload: event.error } : null)
  })
  // Ends without waiting for the engine's answer. The outcome is then a result with the errors
  // known so far, whereas a `cancelled` event gives an error.
  const cancel = () => {
    void request('cancelApplySnapshots', {})
    end(null)
  }
  signal.addEventListener('abort', cancel)
  // A refused request may bring no progress events at all, and the operation would wait for them
  // without end.
  void requested?.then(({ error }) => error && end({ type: 'apply-snapshots-failed', payload: error }))
  const error = await ended
  stop()
  signal.removeEventListener('abort', cancel)
  if (error) return [error]
  // `errors` is keyed by file path, not by image id.
  const hasFailed = ({ path }: { path: string }) => path in errors
  return [
    null,
    {
      files: filesToProcess,
      succeeded: filesToProcess.filter(file => !hasFailed(file)),
      failed: filesToProcess.filter(hasFailed),
    },
  ]
}
