import { networkStatus } from '../../clients/cloud/networkStatus.ts'
import type { InferenceResult } from '../../clients/engine/eventRecords.ts'
import { engineEventBus } from '../../clients/engine/events.ts'
import { request } from '../../clients/engine/request.ts'
import { engineEventStreamState } from '../../clients/engine/streamState.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { log } from '../../core/log.ts'
import { writeSideFiles } from '../../images/sideFiles.ts'
import type { EditArguments, ShipFile, ShipHandler, ShipOperationError, ShipOutcome } from '../model/operations.ts'
import { waitForSavedDecisions } from './decisions.ts'

type Given = Parameters<ShipHandler<EditArguments>>[0]

/** After a cancellation, the engine still writes some photographs. Their drive may hang. */
const WRITTEN_WITHIN_MS = 20_000

/** Lets the engine develop the RAW files in the chosen styles. All other files are passed on unchanged. */
export async function runEditOperation(given: Given): Promise<ShipOutcome> {
  const { editProfiles, ownPresets, editPreferences, filesToProcess, signal, onProgress } = given
  const edited = filesToProcess.filter(({ isRaw }) => isRaw)
  /**
   * Whether the photograph keeps its settings. It gets at most snapshots, including one of an earlier shipment's edit.
   */
  const isLeft = (file: ShipFile) => ownPresets && !presetOf(given, file)
  const raws = new Map(edited.map(file => [file.path, file]))
  given.onOperationStart({ progress: { current: 0, total: raws.size } })
  await waitForSavedDecisions(signal)
  const { failed: undecided } = await writeSideFiles(filesToProcess, { signal })
  const isChanged = ({ id }: ShipFile) => undecided.get(id) === 'changed'
  const changed = filesToProcess.filter(isChanged)
  for (const { path } of changed) raws.delete(path)

  const done = new Map<string, boolean>()
  const { promise: ended, resolve: end } = Promise.withResolvers<ShipOperationError | null>()
  const isOurs = ({ profileId }: { profileId: string }) => editProfiles.some(({ id }) => id === profileId)
  let imagesRotated = 0
  const ask = async () => {
    if (signal.aborted) return end(null)
    const files = edited.filter(({ path }) => raws.has(path) && !done.has(path))
    const { error } = await requestEditInference(given, files)
    if (error) end({ type: 'unknown', payload: error })
  }
  let opened = engineEventStreamState.getSnapshot()
  const stops = [
    engineEventBus.addTransformingListener('edit_inference_increment', result => {
      const file = raws.get(result.inferencedFilePath)
      if (!file || !isOurs(result)) return
      done.set(file.path, result.inferenceSucceeded)
      if (!isLeft(file)) trackEdited(given, file.id, result)
      onProgress({ current: done.size, total: raws.size })
    }),
    engineEventBus.addTransformingListener('edit_inference_completed', result => {
      // An earlier edit with the same style may have been cancelled, and end only now.
      if (!isOurs(result) || (result.isCancelled && !signal.aborted)) return
      imagesRotated = result.total_images_rotated
      end(result.succeeded ? null : { type: 'edit-inference-failed', payload: result.errors })
      if (!signal.aborted) given.onComplete?.()
    }),
    // A restarted engine has lost the request. One that only lost the connection must not run it twice.
    engineEventStreamState.subscribe(() => {
      if (engineEventStreamState.getSnapshot() === opened) return
      opened = engineEventStreamState.getSnapshot()
      asked = cancelEditInference(editProfiles).then(ask)
    }),
  ]
  const cancel = () => {
    void asked.then(() => cancelEditInference(editProfiles))
    setTimeout(end, WRITTEN_WITHIN_MS, null)
  }
  signal.addEventListener('abort', cancel)
  let asked = ask()
  const error = await ended
  for (const stop of stops) stop()
  signal.removeEventListener('abort', cancel)
  if (error) return [error]

  const succeeded = edited.filter(file => done.get(file.path) && !isLeft(file))
  for (const { id, author } of editProfiles)
    trackAnalyticsEvent({
      topic: 'edit_inference_outcome_summary',
      data: { images_edited: succeeded.length, style_id: id, style_type: author, edit_preferences: editPreferences },
    })
  const left = new Set([...edited.filter(({ path }) => !done.get(path)), ...changed])
  const failed = Array.from(left).map(file => ({ ...file, reason: undecided.get(file.id) }))
  const files = filesToProcess.filter(file => !isChanged(file))
  return [null, { files, succeeded, failed, meta: { imagesRotated } }]
}

const presetOf = ({ ownPresets }: Given, { id, original = id }: ShipFile) => ownPresets?.get(original)

function requestEditInference(given: Given, files: readonly ShipFile[]) {
  const { editProfiles, ownPresets, editPreferences } = given
  return request('editImages', {
    body: {
      styles: editProfiles.map(({ id, modelId, name, output }) => ({
        style_id: id,
        ...(modelId && { sharelink_id: modelId }),
        ...(name && { snapshot_info: { name } }),
        ...(output === 'cameraRaw' && { camera_raw: true as const }),
      })),
      files: files.map(({ path }) => path),
      ...(ownPresets && { opens_in: files.map(file => presetOf(given, file) ?? null) }),
      online: !networkStatus.isOffline,
      force_model_download: false,
      should_perform_auto_rotation: editPreferences.autoLevel,
    },
  })
}

const cancelEditInference = (profiles: EditArguments['editProfiles']) =>
  Promise.all(profiles.map(({ id }) => request('cancelEdit', { query: { style_id: id } })))

function trackEdited({ transactionId, projectId }: Given, imageId: string, result: InferenceResult): void {
  const { temperature, tint, exposure, contrast, blacks, whites, shadows, highlights } = result
  trackAnalyticsEvent({
    topic: 'edit_image_edited_outcome',
    data: {
      image_id: imageId,
      orvelle_forever_image_id: result.orvelleImageId,
      modal_id: transactionId,
      project_id: projectId,
      style_id: result.profileId,
      success: result.inferenceSucceeded,
      temperature,
      tint,
      exposure,
      contrast,
      blacks,
      whites,
      shadows,
      highlights,
      auto_level_apply: result.autoLevelApply,
      auto_level_value: result.autoLevelValue,
    },
  })
  log.info(`Ship progress for edit on image ${imageId}. Outcome: ${result.inferenceSucceeded ? 'success' : 'failure'}`)
}
