import type { MessageId } from '../../ui/locales/messages.ts'
import type { ShipOperation, ShipPostAction, ShipTransactionSnapshot } from './operations.ts'

const success = 'ship.shipManager.shipProgress.postShip.success.description'
/** Texts for what was done, keyed by its operations. */
export const shipOutcomeDescriptionMessages = {
  ship: `${success}.ship`,
  move: `${success}.move`,
  copy: `${success}.copy`,
  edit: `${success}.edit`,
  applySnapshots: `${success}.edit`,
  move_ship: `${success}.moveShip`,
  copy_ship: `${success}.copyShip`,
  edit_ship: `${success}.editShip`,
  edit_ship_applySnapshots: `${success}.editShipApplySnapshots`,
  move_edit: `${success}.moveEdit`,
  copy_edit: `${success}.copyEdit`,
  move_edit_ship: `${success}.moveEditShip`,
  move_edit_ship_applySnapshots: `${success}.moveEditShip`,
  copy_edit_ship: `${success}.copyEditShip`,
  copy_edit_ship_applySnapshots: `${success}.copyEditShip`,
} as const satisfies Record<string, MessageId>
export type OperationCombo = keyof typeof shipOutcomeDescriptionMessages

const comboOf = (operations: readonly ShipOperation[]) => operations.map(({ type }) => type).join('_') as OperationCombo

export interface ShipOutcome {
  cancelled?: ShipOperation
  errored?: ShipOperation
  /** Whether every operation finished, but some photographs failed. */
  isPartly: boolean
  /** Whether only the last step is missing, which the photographer does by dragging. */
  isDragLeftOut: boolean
  allCombo: string
  /** Empty when no operation has finished. */
  completedCombo: OperationCombo | ''
  postActions: readonly ShipPostAction[]
}

export function outcomeOf({ operations }: ShipTransactionSnapshot): ShipOutcome {
  const completed = operations.filter(({ status }) => status === 'completed')
  const cancelled = operations.find(({ status }) => status === 'cancelled')
  return {
    cancelled,
    isPartly: completed.some(({ result }) => result?.failed.length),
    isDragLeftOut: completed.length > 0 && cancelled?.type === 'ship' && !!cancelled.meta?.isDragDrop,
    errored: operations.find(({ status }) => status === 'errored'),
    allCombo: comboOf(operations),
    completedCombo: completed.length ? comboOf(completed) : '',
    postActions: operations.flatMap(({ result }) => result?.meta?.postActions ?? []),
  }
}

/** Returns the operation to repeat from. After an incomplete copy or move, another attempt completes the rest. */
export function findRetryStart(
  { errored, isDragLeftOut, postActions }: ShipOutcome,
  operations: readonly ShipOperation[],
) {
  const incomplete = operations.find(
    ({ type, status, result }) =>
      (type === 'copy' || type === 'move') && status === 'completed' && !!result?.failed.length,
  )
  if (errored ?? incomplete) return (errored ?? incomplete)!.type
  return isDragLeftOut || postActions.some(({ type }) => type === 'RETRY_DRAG_DROP') ? 'ship' : undefined
}

/** The launcher's codes for a Lightroom that could not be restarted. */
const NOT_RESTARTED: readonly unknown[] = ['failed-shutdown', 'failed-start']

export function failureText({ error }: ShipOperation) {
  const { code } = Object(error?.payload) as { code?: unknown }
  return NOT_RESTARTED.includes(code)
    ? 'ship.shipManager.failure.openingLightroomCatalog'
    : 'ship.shipManager.failure.generic'
}

/** Returns one sentence for everything, or two if not all files were edited. Only RAW files can be edited. */
export function completedSentences(operations: readonly ShipOperation[]): { combo: OperationCombo; count: number }[] {
  const completed = operations.filter(({ status }) => status === 'completed')
  const countOf = (some: readonly ShipOperation[]) => some.at(-1)?.result?.succeeded.length ?? 0
  const edits = completed.filter(({ type }) => type === 'edit')
  const others = completed.filter(({ type }) => type !== 'edit' && type !== 'applySnapshots')
  const parts = edits.length && others.length && countOf(edits) !== countOf(others) ? [others, edits] : [completed]
  return parts.filter(part => part.length).map(part => ({ combo: comboOf(part), count: countOf(part) }))
}
