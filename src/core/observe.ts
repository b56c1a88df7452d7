import type { AppStore, RootState } from './store.ts'

/**
 * Tells when what `select` gives becomes another one, with its former value. Changes that `changed` makes itself are
 * heard of too.
 */
export function observe<Value>(
  store: Pick<AppStore, 'getState' | 'subscribe'>,
  select: (state: RootState) => Value,
  changed: (now: Value, before: Value) => void,
): () => void {
  let last = select(store.getState())
  return store.subscribe(() => {
    const now = select(store.getState())
    if (now === last) return
    const before = last
    last = now
    changed(now, before)
  })
}
