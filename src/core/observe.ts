import { reportWorkflowError } from './listeners.ts'
import type { AppStore, RootState } from './store.ts'

/**
 * Calls `changed` with the new and the former value whenever the result of `select` changes, even if `changed` itself
 * caused the change. An error in either function disturbs neither the views nor the code that changed the store.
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

/** Resolves with the first value that `look` returns, now or after a later change of the store. */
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
