import { createExternalStore } from '../../core/externalStore.ts'

let openCount = 0

/** How often the engine's event stream has opened: what was missed in between has to be read anew. */
export const engineEventStreamState = createExternalStore({ getSnapshot: () => openCount })

export function notifyReady(): void {
  openCount++
  engineEventStreamState.notifySubscribers()
}
