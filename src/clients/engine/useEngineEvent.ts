import { useEffect } from 'react'
import type { EngineEventRecord, TransformedEventName } from './eventRecords.ts'
import { engineEventBus } from './events.ts'

/** Hears events of this name for as long as the view is there. */
export function useEngineEvent<Name extends TransformedEventName>(
  name: Name,
  handler: (record: EngineEventRecord<Name>) => void,
): void {
  useEffect(() => engineEventBus.addTransformingListener(name, handler), [name, handler])
}
