import type { ShipOperationArguments, ShipOperationContext, ShipOutcome } from '../model/operations.ts'
import { runTransferOperation } from './transfer.ts'

export async function runShipHandler(
  given: ShipOperationArguments,
  context: ShipOperationContext,
): Promise<ShipOutcome> {
  switch (given.type) {
    case 'copy':
    case 'move':
      return await runTransferOperation({ ...given, ...context })
    default:
      return [{ type: 'unknown', payload: `Nothing does "${given.type}" yet` }]
  }
}
