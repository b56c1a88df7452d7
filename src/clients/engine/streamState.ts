import { useSyncExternalStore } from 'react'
import { createExternalStore } from '../../core/externalStore.ts'

let openCount = 0

/** How often the engine's event stream has opened: what was missed in between has to be read anew. */
export const engineEventStreamState = createExternalStore({ getSnapshot: () => openCount })

export function notifyStreamOpened(): void {
  openCount++
  engineEventStreamState.notifySubscribers()
}

/** As a dependency of an effect it runs the effect again at each opening; 0 until the first one. */
export function useEngineEventStreamOpen(): number {
  return useSyncExternalStore(engineEventStreamState.subscribe, engineEventStreamState.getSnapshot)
}
