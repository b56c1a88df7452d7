import type { Profile } from '../../styles/profiles.ts'
import type { DestinationRelationship, EditPreferences, ImageSelectionMode } from './formValues.ts'
import type { EditingProgramId } from './programs.ts'

/** The one file that stands for a photograph, as it goes from operation to operation. */
export interface ShipFile {
  /** Of the image. */
  id: string
  /** The image of which it is a copy in the same shoot. */
  original?: string
  path: string
  isRaw: boolean
}

/** What can be done with photographs on their way out, each at most once in a transaction. */
export interface TransferArguments {
  type: 'copy' | 'move'
  destination: string
  destinationRelationship: DestinationRelationship
  projectAction: 'none' | 'create' | 'changeSourceToDestination' | 'changeSourceToParent'
}
export interface EditArguments {
  type: 'edit'
  editProfiles: EditProfile[]
  /** By image: the style that it opens with; others stay as they are. Absent: all open with the one that is no snapshot. */
  ownPresets?: ReadonlyMap<string, string>
  editPreferences: EditPreferences
  /** The engine has finished, well or not. */
  onComplete?: () => void
}
/** How a style arrives: as the settings that the photograph opens with, or as a snapshot beside them. */
export type EditProfile = Profile & { output: 'cameraRaw' | 'snapshot' }
export interface ProgramArguments {
  type: 'ship'
  editingProgram: { id: EditingProgramId; path: string }
  imageIds: readonly string[]
  /** The one that is open in Lightroom Classic. */
  currentCatalog?: string
  selectedImagesToShipCount: number
  /** Empty: the one that was used last. */
  lrCatalogPath: string
  imageSelectionMode: ImageSelectionMode
  shouldCreateCatalog: boolean
  mostRecentLRCatalog?: string
  shipWithPlugin: boolean
  /** Name of the first style. */
  snapshot?: string
  snapshotStyles: readonly Profile[]
}
export interface SnapshotArguments {
  type: 'applySnapshots'
}
export type ShipOperationArguments = TransferArguments | EditArguments | ProgramArguments | SnapshotArguments
export type ShipOperationType = ShipOperationArguments['type']

export type ShipOperationStatus = 'waiting' | 'inProgress' | 'completed' | 'errored' | 'cancelled'

export interface ShipOperationProgress {
  current?: number
  total?: number
  subStatus?: 'waiting_for_import' | 'waiting_for_lightroom' | 'applying_snapshots'
  step?: 'createProject'
}

export interface ShipResult {
  /** Go on to the next operation. */
  files: readonly ShipFile[]
  succeeded: readonly ShipFile[]
  failed: readonly FailedFile[]
  meta?: {
    newProjectId?: string | null
    postActions?: readonly ShipPostAction[]
    /** How many an edit has levelled. */
    imagesRotated?: number
    /** Editing programs look for what was decided in so many photographs themselves, but it lies beside them. */
    besideOnly?: number
  }
}

export interface FailedFile extends ShipFile {
  /** Absent when nobody can tell. Unrated ones have arrived, but what was decided about them has not. */
  reason?: 'away' | 'changed' | 'locked' | 'sideFile' | 'unrated'
}

export type ShipPostAction =
  { type: 'GO_TO_PROJECT'; payload: { projectId: string } } | { type: 'REFRESH_PROJECT' } | { type: 'RETRY_DRAG_DROP' }

export type ShipOperationError =
  | { type: 'unknown' | 'capture-one-failure' | 'apply-snapshots-failed'; payload?: unknown }
  | { type: 'insufficient-disk-space'; payload: { transferBytes: number; availableBytes: number } }
  /** The engine's reasons. */
  | { type: 'edit-inference-failed'; payload: readonly string[] }
  | { type: 'apply-snapshots-cancelled'; payload: { processedCount?: number } }

/** One operation of a transaction, with its arguments on it. */
export type ShipOperation<Arguments extends ShipOperationArguments = ShipOperationArguments> =
  Arguments extends ShipOperationArguments
    ? Arguments & {
        handlerArguments: Arguments
        status: ShipOperationStatus
        filesToProcess?: readonly ShipFile[]
        progress?: ShipOperationProgress
        /** `files`: those to be dragged. */
        meta?: { isDragDrop?: boolean; onComplete?: () => void; files?: readonly ShipFile[] }
        result?: ShipResult
        error?: ShipOperationError
      }
    : never

/** What an operation is given beside its arguments. */
export interface ShipOperationContext {
  filesToProcess: readonly ShipFile[]
  onOperationStart(start: { progress: ShipOperationProgress; operationMeta?: ShipOperation['meta'] }): void
  onProgress(progress: ShipOperationProgress): void
  signal: AbortSignal
  /** Empty when no shoot was open. */
  projectId: string
  transactionId: string
}
/** With an error comes what was done until then, if anything was. */
export type ShipOutcome = [error: ShipOperationError, result?: ShipResult] | [error: null, result: ShipResult]
export type ShipHandler<Arguments extends ShipOperationArguments> = (
  given: Arguments & ShipOperationContext,
) => Promise<ShipOutcome>

/** What the screens read of a transaction. */
export interface ShipTransactionSnapshot {
  projectId: string
  operations: readonly ShipOperation[]
  hasUserConfirmed: boolean
  operationsByType: {
    edit?: ShipOperation<EditArguments>
    copy?: ShipOperation<TransferArguments>
    move?: ShipOperation<TransferArguments>
    ship?: ShipOperation<ProgramArguments>
  }
  /** The first that is under way. */
  currentOperation?: ShipOperation
}
