import { useEffect } from 'react'
import type { EngineEventRecord, TransformedEventName } from './eventRecords.ts'
import { engineEventBus } from './events.ts'

/** Listens to events of this name while the calling view is mounted. */
export function useEngineEvent<Name extends TransformedEventName>(
  name: Name,
  handler: (record: EngineEventRecord<Name>) => void,
): void {
  useEffect(() => engineEventBus.addTransformingListener(name, handler), [name, handler])
}
