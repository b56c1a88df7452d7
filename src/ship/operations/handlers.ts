/*
 * Passes a request to the operation that matches its type. Copy and move share one, which tells
 * them apart by type.
 */
import type { ShipOperationArguments, ShipOperationContext, ShipOutcome } from '../model/operations.ts'
import { runEditOperation } from './edit.ts'
import { runShipOperation } from './ship.ts'
import { runApplySnapshotsOperation } from './snapshots.ts'
import { runTransferOperation } from './transfer.ts'

export async function runShipHandler(
  given: ShipOperationArguments,
  context: ShipOperationContext,
): Promise<ShipOutcome> {
  switch (given.type) {
    case 'copy':
    case 'move':
      // The context is spread last, here and below, so its value wins where both objects have a
      // field.
      return await runTransferOperation({ ...given, ...context })
    case 'ship':
      return await runShipOperation({ ...given, ...context })
    case 'applySnapshots':
      return await runApplySnapshotsOperation({ ...given, ...context })
    case 'edit':
      return await runEditOperation({ ...given, ...context })
  }
}
