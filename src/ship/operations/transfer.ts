/*
 * Copies or moves photographs and then applies the chosen change to the project. The steps depend
 * on their order: decisions are saved, free space is checked, presets are remembered, files are
 * transferred, and only then is the project changed. Photographs that stay within the shoot go
 * through the engine's own move, the others through the disk. Free space is checked a second time
 * if some failed, because the drive may have become the reason. A cancellation gives a result
 * without an error, and no project is created after it.
 */
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { appStore } from '../../core/store.ts'
import { updateFileTransferStatus } from '../../images/viewer.ts'
import { selectProjectById } from '../../projects/select.ts'
import type {
  ShipFile,
  ShipHandler,
  ShipOperationError,
  ShipOutcome,
  ShipResult,
  TransferArguments,
} from '../model/operations.ts'
import { shipFormValuesProjectSpecific } from '../remembered.ts'
import { waitForSavedDecisions } from './decisions.ts'
import { checkTransferDiskSpace } from './diskSpace.ts'
import { rememberPresets } from './keptPresets.ts'
import { transferFilesOnDisk } from './onDisk.ts'
import { applyProjectAction } from './projectAction.ts'
import { moveCopyWithinProject } from './withinProject.ts'

type Given = Parameters<ShipHandler<TransferArguments>>[0]

const GB = 1024 ** 3
/** A faster answer would look like a flicker. */
const SOONEST_REFUSAL_MS = 1000

/** Copies or moves the photographs with all their files and passes on their new paths. */
export async function runTransferOperation(given: Given): Promise<ShipOutcome> {
  appStore.dispatch(updateFileTransferStatus({ inProgress: true, transferType: given.type }))
  try {
    // The `await` is needed: without it, `finally` would clear the status while the files are
    // still being transferred.
    return await transfer(given)
  } finally {
    appStore.dispatch(updateFileTransferStatus({ inProgress: false }))
  }
}

async function transfer(given: Given): Promise<ShipOutcome> {
  const { destination, projectAction, filesToProcess, signal, projectId } = given
  // Started before the work, so the time of the check counts. A refusal after 300 ms waits another
  // 700 ms, and one after 1500 ms does not wait.
  const shown = new Promise(resolve => setTimeout(resolve, SOONEST_REFUSAL_MS))
  given.onOperationStart({ progress: { current: 0, total: filesToProcess.length } })
  await waitForSavedDecisions(signal)
  if (signal.aborted) return [null, { files: [], succeeded: [], failed: filesToProcess }]
  const tooMuch = await findLackOfSpace(given)
  if (tooMuch) {
    await shown
    return [tooMuch]
  }

  // Read before the transfer, so that it describes the project as it was before its files moved.
  const source = selectProjectById(appStore.getState(), projectId)
  const presetsOf = // only a created shoot needs them
    projectAction === 'create' ? await rememberPresets(projectId, filesToProcess, given) : () => new Map()
  const [failure, done] = await transferFiles(given)
  if (failure) return [failure]
  // After a cancellation the failed photographs were not all tried, so a full drive is not looked
  // for.
  const hasLeft = done.failed.length > 0 && !signal.aborted
  const isFull = hasLeft && (await findLackOfSpace({ ...given, filesToProcess: done.failed }))
  if (isFull) return [isFull, done] // other programs may have filled the drive meanwhile
  let newProjectId: string | null = null
  // Needs at least one photograph that arrived, so no project is created for an empty destination.
  if (!signal.aborted && done.files.length) {
    given.onProgress({ step: 'createProject' })
    newProjectId = await applyProjectAction({ destination, projectAction, source, presets: presetsOf(done.files) })
  }
  forgetDestination(projectId)
  const postAction = newProjectId
    ? ({ type: 'GO_TO_PROJECT', payload: { projectId: newProjectId } } as const)
    : ({ type: 'REFRESH_PROJECT' } as const)
  // With the action `none` there is nothing to do afterwards. Any other action without a new
  // project asks for a refresh.
  const postActions = newProjectId || projectAction !== 'none' ? [postAction] : []
  return [null, { ...done, meta: { ...done.meta, newProjectId, postActions } }]
}

async function findLackOfSpace(given: Given): Promise<ShipOperationError | undefined> {
  const space = await checkTransferDiskSpace(given)
  // Compared with `false` itself, so an unknown amount of space does not stop the transfer.
  if (space.hasEnoughDiskSpace !== false) return undefined
  const { transferBytes, availableBytes } = space
  trackAnalyticsEvent({
    topic: 'insufficient_storage_to_transfer',
    data: {
      operation_type: given.type,
      data_transfer_gb: transferBytes / GB,
      drive_available_gb: availableBytes / GB,
    },
  })
  return { type: 'insufficient-disk-space', payload: { transferBytes, availableBytes } }
}

function transferFiles(given: Given): Promise<ShipOutcome> {
  const { destinationRelationship, projectAction, filesToProcess } = given
  // The photographs already are where they should be, so all succeed without a file being touched.
  if (destinationRelationship === 'self') return Promise.resolve([null, allOf(filesToProcess)])
  const movesFolder = projectAction === 'changeSourceToDestination' || projectAction === 'changeSourceToParent'
  // Files that go to the parent folder leave the shoot, unless the shoot's own folder changes with
  // them.
  const staysInProject = destinationRelationship === 'child' || (destinationRelationship === 'parent' && movesFolder)
  return staysInProject ? moveCopyWithinProject(given) : transferFilesOnDisk(given)
}
const allOf = (files: readonly ShipFile[]): ShipResult => ({ files, succeeded: files, failed: [] })

/** Forgets the destination, so that the next transfer asks for another. */
function forgetDestination(projectId: string): void {
  if (!shipFormValuesProjectSpecific.get()[projectId]?.copyMove?.destination) return
  shipFormValuesProjectSpecific.set(values => {
    // Drops the whole `copyMove` entry of this project and keeps its other remembered values.
    const { copyMove: _, ...others } = values[projectId] ?? {}
    return { ...values, [projectId]: others }
  })
}
