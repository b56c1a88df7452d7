import type { ShipOperationArguments, ShipOperationContext, ShipOutcome } from '../model/operations.ts'

export async function runShipHandler(given: ShipOperationArguments, _: ShipOperationContext): Promise<ShipOutcome> {
  return [{ type: 'unknown', payload: `Nothing does "${given.type}" yet` }]
}
