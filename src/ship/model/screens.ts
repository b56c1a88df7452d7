import { percentOf } from '../../core/percentOf.ts'
import type { ShipOperation, ShipTransactionSnapshot } from './operations.ts'

/** What stands over the shoot while its photographs leave it. */
export type ShipScreen =
  'in-progress' | 'drag-drop-ship' | 'import-confirmation' | 'lightroom-import-wait' | 'ship-confirmation'

/** Nothing over any other shoot, so that it can be looked through meanwhile. */
export function chooseShipScreen(
  ship: ShipTransactionSnapshot | undefined,
  openProjectId: string | null,
): ShipScreen | null {
  if (!ship?.operations.length || ship.projectId !== openProjectId) return null
  const { operations, currentOperation: current, hasUserConfirmed } = ship
  const isOver =
    operations.some(({ status }) => status === 'cancelled' || status === 'errored') ||
    operations.every(({ status }) => status === 'completed')
  if (isOver) return hasUserConfirmed ? null : 'ship-confirmation'
  if (operations.every(({ status }) => status === 'waiting')) return null
  if (current?.type === 'ship' && current.meta?.isDragDrop) return 'drag-drop-ship'
  if (current?.type === 'applySnapshots') {
    const { subStatus = 'waiting_for_import' } = current.progress ?? {}
    if (subStatus === 'waiting_for_import') return 'import-confirmation'
    if (subStatus === 'waiting_for_lightroom') return 'lightroom-import-wait'
  }
  return 'in-progress'
}

/** Something would be cut off, or a failure never be read, if another ship took its place now. */
export const isShipUnfinished = ({ operations, hasUserConfirmed }: ShipTransactionSnapshot): boolean =>
  !hasUserConfirmed &&
  operations.some(
    ({ status, result }) =>
      status === 'inProgress' || status === 'errored' || (status === 'completed' && !!result?.failed.length),
  )

export type ShipStep = ShipOperation['type'] | 'createProject'

/** What is shown of the way: its steps, and how far the present one has come. */
export function shipProgress({ operations, currentOperation: current }: ShipTransactionSnapshot) {
  const steps = operations.flatMap((operation): ShipStep[] =>
    (operation.type === 'copy' || operation.type === 'move') && operation.projectAction === 'create'
      ? [operation.type, 'createProject']
      : [operation.type],
  )
  const step = current?.progress?.step ?? current?.type
  const { current: done, total } = current?.progress ?? {}
  return {
    steps,
    step,
    currentStepOneBased: step ? steps.indexOf(step) + 1 : 0,
    progressPercentage: done === undefined || !total ? 0 : Math.round(percentOf(done, total)),
  }
}
