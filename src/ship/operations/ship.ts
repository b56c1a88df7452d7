/*
 * Hands photographs to an editing program, either by starting it or by showing files to drag into
 * it. Both ways first wait for saved decisions and write side files, and the problems met there
 * decide which photographs go on and how they are reported. A photograph with the problem
 * `changed` is held back, while one with another problem is shipped and listed as `unrated`.
 * Starting a program also records the outcome in the history and the analytics, and a success is
 * noted for the project. Failures of the program come back as an error in the outcome and are not
 * thrown.
 */
import { filterAnalyticsValues, SORT_KEY_ANALYTICS } from '../../analytics/values.ts'
import { request } from '../../clients/engine/request.ts'
import { toAnalyticsValue, trackAnalyticsEvent } from '../../core/analytics.ts'
import { log, reportError } from '../../core/log.ts'
import { appStore } from '../../core/store.ts'
import { selectIsFlagEnabled } from '../../core/surroundings.ts'
import { selectEffectiveFilters } from '../../filters/activeFilters.ts'
import { selectSortDirection, selectSortKey } from '../../images/select.ts'
import { writeSideFiles } from '../../images/sideFiles.ts'
import { selectProjectById } from '../../projects/select.ts'
import type { ProgramArguments, ShipFile, ShipHandler, ShipOutcome } from '../model/operations.ts'
import { canDragDropShip } from '../model/programs.ts'
import { markProjectShipped } from '../remembered.ts'
import { addShipToHistory } from '../state.ts'
import { waitForSavedDecisions } from './decisions.ts'
import { prepareLightroomImport, shipToLightroomClassicFlow, targetCatalogOf } from './lightroomClassic.ts'
import { requestApplySnapshots } from './snapshots.ts'

type Given = Parameters<ShipHandler<ProgramArguments>>[0]

/** Sends the photographs to the editing program, with side files that hold the photographer's decisions. */
export async function runShipOperation(given: Given): Promise<ShipOutcome> {
  const { filesToProcess, signal } = given
  const isDragged = canDragDropShip(
    given.editingProgram.id,
    selectIsFlagEnabled(appStore.getState(), 'dragDropShipMac'),
  )
  if (isDragged) showFilesToDrag(given)
  // Has to come before the side files are written, so that they can hold the latest decisions.
  await waitForSavedDecisions(signal)
  // `undecided` maps the id of a photograph to the problem with its side file. Ids without a
  // problem are absent.
  const { failed: undecided, beside } = await writeSideFiles(filesToProcess, { signal })
  // After a cancellation no program is started and all photographs count as failed. `startProgram`
  // does not check the signal itself.
  if (signal.aborted) return [null, { files: [], succeeded: [], failed: filesToProcess }]
  const isChanged = ({ id }: ShipFile) => undecided.get(id) === 'changed'
  const changed = filesToProcess.filter(isChanged).map(file => ({ ...file, reason: 'changed' as const }))
  // Also true for an empty list, so no program is started without files.
  if (changed.length === filesToProcess.length) return [null, { files: [], succeeded: [], failed: changed }]
  // `imageIds` keeps the ids that were held back. With two ids and one remaining file, the counts
  // in `wholeFolder` differ, so the program gets a list of files and not the folder with the
  // changed photograph in it.
  const own = { ...given, filesToProcess: filesToProcess.filter(file => !isChanged(file)) }
  const outcome = await (isDragged ? startDragDropShip(own, undecided) : startProgram(own, undecided))
  const [error, result] = outcome
  if (error) return outcome
  const meta = beside.size ? { ...result.meta, besideOnly: beside.size } : result.meta
  // If `a` has changed and `b` could not be written for another reason, `files` holds `b`,
  // `succeeded` is empty and `failed` holds `a` as `changed`, then `b` as `unrated`.
  return [null, { ...result, failed: [...changed, ...result.failed], meta }]
}

/** Photographs without saved ratings are shipped too, and the photographer is told which ones. */
const createResult = (files: readonly ShipFile[], undecided: ReadonlyMap<string, unknown>) => ({
  files,
  succeeded: files.filter(({ id }) => !undecided.has(id)),
  failed: files.filter(({ id }) => undecided.has(id)).map(file => ({ ...file, reason: 'unrated' as const })),
})

/** Shows the screen at once, because it has text to read. Without `onComplete`, side files are still being written. */
const showFilesToDrag = ({ filesToProcess, onOperationStart }: Given, onComplete?: () => void) =>
  onOperationStart({
    progress: { current: 0, total: filesToProcess.length },
    operationMeta: { isDragDrop: true, onComplete, files: filesToProcess },
  })

/** Resolves when the photographer has dragged the files into the program. */
function startDragDropShip(given: Given, undecided: ReadonlyMap<string, unknown>): Promise<ShipOutcome> {
  const { editingProgram, filesToProcess, signal, shipWithPlugin, transactionId } = given
  const isClassic = editingProgram.id === 'lightroomClassic'
  const catalog = targetCatalogOf(given)
  // Not awaited, so the screen below appears without delay. The catalog is passed on only when the
  // plug-in is to be used.
  if (isClassic) void prepareLightroomImport(transactionId, shipWithPlugin ? catalog : undefined)
  return new Promise(resolve => {
    const onComplete = () => {
      // Once the operation is cancelled, a late completion requests no snapshots and reports no
      // result.
      if (signal.aborted) return
      // Snapshots need all four: the plug-in, a snapshot, a known catalog and Lightroom Classic.
      if (shipWithPlugin && given.snapshot && catalog && isClassic) {
        log.info('Applying snapshots after drag-drop import...')
        // The result does not wait for the answer. A refusal is kept in `requested`, where the
        // snapshot operation finds it.
        void requestApplySnapshots(given, catalog, 'drag-drop')
      }
      const meta = { postActions: [{ type: 'RETRY_DRAG_DROP' } as const] }
      resolve([null, { ...createResult(filesToProcess, undecided), meta }])
    }
    // The second showing of the screen, now with `onComplete` and without the photographs that
    // were held back.
    showFilesToDrag(given, onComplete)
  })
}

/**
 * Starts the chosen program and turns whatever it throws into an error outcome. Each way to start
 * signals failure by throwing, even the case where no program was chosen, so that a single `catch`
 * reports them all.
 */
async function startProgram(given: Given, undecided: ReadonlyMap<string, unknown>): Promise<ShipOutcome> {
  const { editingProgram, filesToProcess, projectId, transactionId } = given
  const { id, path: appPath } = editingProgram
  given.onOperationStart({ progress: { current: 0, total: filesToProcess.length } })
  const files = filesToProcess.map(({ path }) => path)
  // Called once for each start, with success or failure, so that the history and the analytics
  // agree.
  const tell = (success: boolean, error: string | null) => {
    appStore.dispatch(addShipToHistory({ editingProgram: id, success }))
    const data = { modal_id: transactionId, project_id: projectId, success, error }
    trackAnalyticsEvent({ topic: 'ship_modal_outcome', data })
  }
  const { shipHelper } = tessaryApi
  const folder = wholeFolder(given)
  try {
    if (id === 'lightroomClassic') await shipToLightroomClassicFlow(given, folder)
    else if (id === 'lightroomCC') await shipHelper.shipToLightroomCC({ appPath, files, ...folder })
    else if (id === 'captureOne') await shipHelper.shipImagesToCaptureOne(files, appPath)
    else if (id === 'other') throw new Error('No program was chosen')
    else await shipHelper.openWithApplication({ appPath, files })
  } catch (failure) {
    const error = toAnalyticsValue(failure instanceof Error ? failure.message : failure)
    reportError(failure, { shipError: error })
    tell(false, error)
    // Code 1 has this meaning for Capture One alone; from another program it stays `unknown`.
    const isRefused = id === 'captureOne' && (failure as { code?: unknown }).code === 1
    return [{ type: isRefused ? 'capture-one-failure' : 'unknown', payload: failure }]
  }
  // Reached only after a successful start. With an empty project id there is nothing to mark as
  // shipped.
  if (projectId) recordShip(given)
  tell(true, null)
  return [null, createResult(filesToProcess, undecided)]
}

/**
 * Gives the program the folder instead of thousands of files, but only if the folder contains nothing else of the
 * shoot. Lightroom may ignore its subfolders.
 */
function wholeFolder({ projectId, imageIds, filesToProcess }: Given): { shipAllImages: boolean; projectPath: string } {
  const state = appStore.getState()
  const project = selectProjectById(state, projectId)
  const projectPath = project?.path ?? ''
  const { dirname, relative } = tessaryApi.fileHelper.path
  // An empty relative path means the same folder. For the project `/shoot`, a file in
  // `/shoot/evening` gives `evening` and one in `/copies` gives `../copies`, so both are refused.
  const liesThere = ({ path }: ShipFile) => relative(projectPath, dirname(path)) === ''
  // All three counts must agree: the photographs of the project, the chosen ids and the files
  // still to be shipped.
  const areAll = project?.assetCount === imageIds.length && filesToProcess.length === imageIds.length
  // An empty project path has to be ruled out, because `relative` would then start from the
  // working directory.
  return { projectPath, shipAllImages: !!projectPath && areAll && filesToProcess.every(liesThere) }
}

function recordShip({ projectId, transactionId, imageSelectionMode }: Given): void {
  const state = appStore.getState()
  const filters = selectEffectiveFilters(state)
  // Building this object also marks the project as shipped, since `shipped_at` is what
  // `markProjectShipped` returns.
  const attributes = {
    modal_id: transactionId,
    shipped_at: markProjectShipped(projectId),
    ship_mode: imageSelectionMode,
    sort_criteria: SORT_KEY_ANALYTICS[selectSortKey(state)],
    sort_order: selectSortDirection(state),
    rating_filter: filterAnalyticsValues(filters, 'star'),
    color_filter: filterAnalyticsValues(filters, 'color'),
  }
  const body = { data: { id: projectId, type: 'ai_metadata' as const, attributes } }
  // Neither awaited nor checked, so a refusal by the engine does not turn a finished shipment into
  // a failure.
  void request('createProjectAiMetadata', { params: { project: projectId }, body })
}
