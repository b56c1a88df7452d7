import { useLayoutEffect, useSyncExternalStore } from 'react'
import { createExternalStore } from '../../core/externalStore.ts'

const screens = new Set<symbol>()
const covering = createExternalStore({ getSnapshot: () => screens.size > 0 })

/**
 * Whether something covers the photographs. No key reaches them then, because nobody should decide about photographs
 * that they cannot see.
 */
export const arePhotographsCovered = () => screens.size > 0

/** Notes that something covers the photographs. Returns a function that ends this. */
export function coverPhotographs(): () => void {
  const screen = Symbol()
  screens.add(screen)
  covering.notifySubscribers()
  return () => {
    screens.delete(screen)
    covering.notifySubscribers()
  }
}

/** Call this in each screen that covers the photographs. Dialogs need not call it: they are known. */
export function useCoversPhotographs(isCovering = true): void {
  useLayoutEffect(() => (isCovering ? coverPhotographs() : undefined), [isCovering])
}

/** Tells views whether the photographs are covered, so that they don't show through or lie above. */
export const useArePhotographsCovered = () => useSyncExternalStore(covering.subscribe, covering.getSnapshot)
