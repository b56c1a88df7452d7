import { dequal } from 'dequal/lite'

type Listener = () => void

/**
 * Live state outside the store that views follow with `useSyncExternalStore(store.subscribe, store.getSnapshot)`. A
 * subclass gives `getSnapshot`, passes its state through `stabiliseSnapshot`, and notifies after each change.
 */
export class ExternalStore<Snapshot> {
  private listeners = new Set<Listener>()
  private lastSnapshot: Snapshot | undefined

  subscribe = (listener: Listener): (() => void) => {
    this.listeners.add(listener)
    return () => this.unsubscribe(listener)
  }
  unsubscribe = (listener: Listener): void => {
    this.listeners.delete(listener)
  }
  notifySubscribers = (): void => {
    for (const listener of [...this.listeners]) listener()
  }
  /** Returns the former snapshot while the new one is equal, so that views don't render again. */
  stabiliseSnapshot = (value: Snapshot): Snapshot => {
    if (this.lastSnapshot === undefined || !dequal(this.lastSnapshot, value)) this.lastSnapshot = value
    return this.lastSnapshot
  }
}

/** Makes an external store from `spec`, whose members call `notifySubscribers` of the result. */
export function createExternalStore<Snapshot, Spec extends { getSnapshot(): Snapshot }>(
  spec: Spec & { getSnapshot(): Snapshot },
): Spec & Pick<ExternalStore<Snapshot>, 'subscribe' | 'unsubscribe' | 'notifySubscribers'> {
  const { subscribe, unsubscribe, notifySubscribers, stabiliseSnapshot } = new ExternalStore<Snapshot>()
  const getSnapshot = () => stabiliseSnapshot(spec.getSnapshot())
  return Object.assign(Object.create(spec), { subscribe, unsubscribe, notifySubscribers, getSnapshot })
}
