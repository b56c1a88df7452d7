import { createExternalStore } from '../../core/externalStore.ts'

let openCount = 0

/**
 * Counts how often the engine's event stream has opened. Events in between were missed, so read everything again after
 * each change.
 */
export const engineEventStreamState = createExternalStore({ getSnapshot: () => openCount })

export function notifyReady(): void {
  openCount++
  engineEventStreamState.notifySubscribers()
}
