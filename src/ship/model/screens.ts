import { percentOf } from '../../core/percentOf.ts'
import type { ShipOperation, ShipTransactionSnapshot } from './operations.ts'

/** The screens that cover a shoot while its photographs are shipped. */
export type ShipScreen =
  'in-progress' | 'drag-drop-ship' | 'import-confirmation' | 'lightroom-import-wait' | 'ship-confirmation'

/** Returns null for every other shoot, so that the photographer can work on it meanwhile. */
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

/** Whether another shipment would interrupt this one or hide a failure that nobody has read. */
export const isShipUnfinished = ({ operations, hasUserConfirmed }: ShipTransactionSnapshot): boolean =>
  !hasUserConfirmed &&
  operations.some(
    ({ status, result }) =>
      status === 'inProgress' || status === 'errored' || (status === 'completed' && !!result?.failed.length),
  )

type ShipStep = ShipOperation['type'] | 'createProject'

/** Returns the steps of a shipment and the progress of the current one. */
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
