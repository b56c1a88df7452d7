/*
 * Runs the operations of one shipment in order, giving each the files that resulted from the one
 * before, and tells subscribers about status and progress. `#runOperations` drives the loop,
 * `executeOperation` wraps one handler call, and both write through `updateOperation`. Cancelling
 * and retrying work through the abort controller: a cancelled attempt keeps its signal, whereas a
 * retry puts a new one in place, so a loop can tell whether it still belongs to the current
 * attempt.
 */
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { ExternalStore } from '../core/externalStore.ts'
import { log } from '../core/log.ts'
import { appStore } from '../core/store.ts'
import { renamesFinished } from '../images/runningRenames.ts'
import { shipImageList } from './files.ts'
import type {
  ShipFile,
  ShipOperation,
  ShipOperationArguments,
  ShipOperationContext,
  ShipOperationProgress,
  ShipOperationType,
  ShipOutcome,
  ShipTransactionSnapshot,
} from './model/operations.ts'
import { runShipHandler } from './operations/handlers.ts'

/**
 * Hundreds of files may be finished each second while the photographer works on another shoot. Screens need only a few
 * of these updates.
 */
const TOLD_EVERY_MS = 100

type Changes = Partial<Pick<ShipOperation, 'status' | 'filesToProcess' | 'progress' | 'meta' | 'result' | 'error'>>

/** Runs operations on the chosen photographs one after another. Each works on the result of the one before it. */
export class ShipTransaction extends ExternalStore<ShipTransactionSnapshot> {
  readonly imageIds: readonly string[]
  readonly projectId: string
  readonly transactionId: string
  /**
   * Updates put a new array here and leave the old one alone, so a snapshot taken earlier keeps
   * its contents.
   */
  operations: readonly ShipOperation[] = []
  hasUserConfirmed = false
  /** Belongs to the current attempt. Reports from earlier attempts are ignored. */
  abortController = new AbortController()
  readonly #handle: typeof runShipHandler
  /**
   * The files as they were when the transaction was created, for use when the store no longer has
   * them.
   */
  readonly #chosen: readonly ShipFile[]

  constructor(
    { imageIds, projectId, transactionId }: Pick<ShipTransaction, 'imageIds' | 'projectId' | 'transactionId'>,
    handle = runShipHandler,
  ) {
    super()
    this.imageIds = imageIds
    this.projectId = projectId
    this.transactionId = transactionId
    this.#handle = handle
    this.#chosen = shipImageList(appStore.getState(), imageIds)
  }

  get signal(): AbortSignal {
    return this.abortController.signal
  }
  get currentOperation(): ShipOperation | undefined {
    return this.operations.find(({ status }) => status === 'inProgress')
  }
  /**
   * Finds the first operation of each type. A transaction should hold at most one of each, since
   * updates and retries also go by type.
   */
  get operationsByType(): ShipTransactionSnapshot['operationsByType'] {
    const of = (type: ShipOperationType) => this.operations.find(operation => operation.type === type)
    return {
      edit: of('edit'),
      move: of('move'),
      copy: of('copy'),
      ship: of('ship'),
    } as ShipTransactionSnapshot['operationsByType']
  }
  getSnapshot = (): ShipTransactionSnapshot => {
    const { projectId, operations, hasUserConfirmed, operationsByType, currentOperation } = this
    return { projectId, operations, hasUserConfirmed, operationsByType, currentOperation }
  }

  addOperation(handlerArguments: ShipOperationArguments): void {
    // The arguments are also kept apart, so a handler gets them without the status and results
    // that are added here.
    const operation = { ...handlerArguments, handlerArguments, status: 'waiting' } as ShipOperation
    this.updateOperations([...this.operations, operation])
  }

  run(): void {
    log.info(startLine(this))
    // Reads operations and files only when it is called. After a wait for renames it therefore
    // sees the new names.
    const begin = () => this.#runOperations(this.operations, this.#files())
    const settled = renamesFinished()
    if (!settled) return void begin()
    const [first] = this.operations
    // Marks the operation before its handler starts, so `cancel` finds it while the renames are
    // still running.
    if (first) this.updateOperation(first, { status: 'inProgress' })
    // A cancellation during the wait has aborted the signal, and the operations must not start
    // after that.
    void settled.then(() => (this.signal.aborted ? undefined : begin()))
  }

  retryFrom(type: ShipOperationType): void {
    const first = this.operations.findIndex(operation => operation.type === type)
    if (first < 0) return
    log.info(`Retrying ship transaction from ${type} phase`)
    // The abort tells the handler of the earlier attempt to stop. The new controller makes its
    // loop end without writing a status, even if its handler answers much later.
    this.abortController.abort()
    this.abortController = new AbortController()
    // Reads names again, because a changed name may be why these photographs were left. Copies have their own.
    const named = first === 0 ? shipImageList(appStore.getState(), this.imageIds) : []
    // Must be worked out before the update below, which clears the result that holds the new paths
    // of moved files.
    const files = remainingFiles(this.operations[first]!, new Map(named.map(file => [file.id, file])))
    const fresh = { progress: undefined, error: undefined, result: undefined, meta: undefined }
    // Earlier operations keep their results. With edit, copy and ship, a retry from copy leaves
    // edit completed, starts copy and sets ship back to waiting.
    this.updateOperations(
      this.operations.map((operation, at) =>
        at < first ? operation : { ...operation, ...fresh, status: at === first ? 'inProgress' : 'waiting' },
      ),
    )
    void this.#runOperations(this.operations.slice(first), files, true)
  }

  cancel(): void {
    // Aborts first, so reports from the handler are already ignored when the status changes. The
    // loop adds the result once the handler has ended.
    this.abortController.abort()
    const current = this.currentOperation
    if (current) this.updateOperation(current, { status: 'cancelled' })
  }

  userConfirm(): void {
    this.hasUserConfirmed = true
    this.notifySubscribers()
  }

  /**
   * Without `notify` the change stays unseen until the next update that notifies, so the caller
   * must make sure that one follows.
   */
  updateOperations(operations: readonly ShipOperation[], notify = true): void {
    this.operations = operations
    if (notify) this.notifySubscribers()
  }
  updateOperation({ type }: ShipOperation, changes: Changes, notify = true): void {
    const changed = this.operations.map(operation =>
      operation.type === type ? { ...operation, ...changes } : operation,
    )
    this.updateOperations(changed, notify)
  }

  /** Never rejects, because a failure is a result. */
  async executeOperation(operation: ShipOperation, filesToProcess: readonly ShipFile[]): Promise<ShipOutcome> {
    // Takes the signal of this attempt. Reading `this.signal` later could give that of a retry,
    // and old reports would pass the check below.
    const { signal, projectId, transactionId } = this
    const report = (changes: Changes) => {
      // Compares types because each update replaces the operation with a new object.
      const isRunning = this.currentOperation?.type === operation.type
      if (isRunning && !signal.aborted) this.updateOperation(operation, changes)
    }
    let latest: ShipOperationProgress | undefined
    const context: ShipOperationContext = {
      filesToProcess,
      onOperationStart: ({ progress, operationMeta }) => report({ progress, meta: operationMeta }),
      onProgress(progress) {
        // `latest` also tells whether a timer is running. Counts of 1, 2 and 3 within 100 ms start
        // one timer, which reports only 3. The last progress is thus not lost while the operation
        // still runs.
        const isWaiting = latest !== undefined
        latest = progress
        if (isWaiting) return
        setTimeout(() => {
          report({ progress: latest })
          latest = undefined
        }, TOLD_EVERY_MS)
      },
      signal,
      projectId,
      transactionId,
    }
    try {
      // The `await` is needed here: without it a rejected promise would leave this method before
      // the catch could turn it into an outcome.
      return await this.#handle(operation.handlerArguments, context)
    } catch (failure) {
      return [{ type: 'unknown', payload: failure }]
    }
  }

  /** Returns the photographs with their present names, or as they were chosen if another shoot is on the screen. */
  #files(): readonly ShipFile[] {
    const files = shipImageList(appStore.getState(), this.imageIds)
    return files.length ? files : this.#chosen
  }

  async #runOperations(operations: readonly ShipOperation[], files: readonly ShipFile[], isRetry = false) {
    // Kept for the whole loop, to be compared with the current signal after each operation.
    const { signal } = this
    for (const operation of operations) {
      this.updateOperation(operation, { filesToProcess: files, status: 'inProgress' })
      this.#track('started', operation, { image_count: files.length, is_retry: isRetry })
      const [error, result] = await this.executeOperation(operation, files)
      // Comes before the check for an abort, because a retry aborts the old signal too. Otherwise
      // the old attempt would write its result over the new one.
      if (signal !== this.signal) return
      if (signal.aborted) {
        // `cancel` has already set the status, so only the result is added. Subscribers hear of it
        // after the loop.
        this.updateOperation(operation, { result }, false)
        break
      }
      if (error?.type === 'apply-snapshots-cancelled') {
        // Takes the processed photographs from the front of the list: a count of 3 out of 10 gives
        // the first three. Without a count the result is empty.
        const done = files.slice(0, error.payload.processedCount ?? 0)
        log.info(
          `Ship command cancelled during the ${operation.type} phase by user from plugin side. ${done.length} of ${files.length} images were processed.`,
        )
        this.#track('cancelled', operation, { cancelled_by: 'plugin' })
        this.updateOperation(operation, { status: 'cancelled', result: { files: done, succeeded: done, failed: [] } })
        break
      }
      if (error || !result.files.length) {
        log.error(`Ship command failed during the ${operation.type} phase`, error)
        this.#track('failed', operation, { error: error ? 'unknown' : 'no-resulting-files' })
        // A partial result is kept with the error, because `remainingFiles` needs it to find files
        // that have already moved.
        this.updateOperation(operation, { status: 'errored', error: error ?? { type: 'unknown' }, result })
        break
      }
      // If 8 of 10 files come out of the operation, 80 percent succeeded.
      this.#track('completed', operation, {
        image_count: files.length,
        percentage_succeeded: (result.files.length / files.length) * 100,
      })
      // Not announced by itself. The start of the next operation or the end of the loop tells
      // subscribers, so they see no gap between two operations.
      this.updateOperation(operation, { status: 'completed', result }, false)
      files = result.files
    }
    this.notifySubscribers()
  }

  #track(
    what: 'started' | 'completed' | 'failed' | 'cancelled',
    { type }: ShipOperation,
    data: Record<string, unknown>,
  ): void {
    trackAnalyticsEvent({
      topic: `shipping_operation_${what}`,
      data: { operation_type: type, transaction_id: this.transactionId, ...data },
    })
  }
}

/** Returns all files again, moved ones with their new paths. Copies that already exist are found at the destination. */
function remainingFiles(
  { type, filesToProcess = [], result }: ShipOperation,
  named: ReadonlyMap<string, ShipFile>,
): readonly ShipFile[] {
  // Only a move changes where the originals lie, so results of other types are left out. If a
  // moved to `/out/a.jpg` and c failed, a is returned with that path, and c with its present name
  // if known, or as it was given before.
  const moved = new Map(type === 'move' ? result?.files.map(file => [file.id, file]) : [])
  return filesToProcess.map(file => moved.get(file.id) ?? named.get(file.id) ?? file)
}

/**
 * Names the target by the editing program if there is one, then by the destination folder.
 * Sentences that do not apply are filtered out before joining.
 */
function startLine({ imageIds, operations, operationsByType: { ship, copy, move } }: ShipTransaction): string {
  const names = operations.map(({ type }) => type).join('_')
  const target = ship?.editingProgram.id ?? (copy ?? move)?.destination ?? 'in place'
  const isClassic = ship?.editingProgram.id === 'lightroomClassic'
  return [
    `Ship transaction started: user selected ${imageIds.length} images to ${names} to ${target}.`,
    isClassic &&
      `Tessary expects to ship ${ship.selectedImagesToShipCount} (taking into account images already in LR catalog).`,
    ship?.currentCatalog && `Detected open catalog as ${ship.currentCatalog}.`,
  ]
    .filter(Boolean)
    .join(' ')
}
