import { reportWorkflowError } from './listeners.ts'
import type { AppStore, RootState } from './store.ts'

/**
 * Tells when what `select` gives becomes another one, with its former value. Changes that `changed` makes itself are
 * heard of too. One that fails holds up neither the views nor whoever has changed the store.
 */
export function observe<Value>(
  store: Pick<AppStore, 'getState' | 'subscribe'>,
  select: (state: RootState) => Value,
  changed: (now: Value, before: Value) => void,
): () => void {
  let last = select(store.getState())
  let isFailing = false
  return store.subscribe(() => {
    try {
      const now = select(store.getState())
      isFailing = false
      if (now === last) return
      const before = last
      last = now
      changed(now, before)
    } catch (error) {
      if (!isFailing) reportWorkflowError(error) // once, not at every change
      isFailing = true
    }
  })
}

/** Resolves with the first thing that `look` finds: now, or when the store has changed. */
export function until<Found>(
  store: Pick<AppStore, 'getState' | 'subscribe'>,
  look: (state: RootState) => Found | undefined,
): Promise<Found> {
  return new Promise(resolve => {
    const found = look(store.getState())
    if (found !== undefined) return resolve(found)
    const stop = store.subscribe(() => {
      const found = look(store.getState())
      if (found === undefined) return
      stop()
      resolve(found)
    })
  })
}
