import { useLayoutEffect, useSyncExternalStore } from 'react'
import { createExternalStore } from '../../core/externalStore.ts'

const screens = new Set<symbol>()
const covering = createExternalStore({ getSnapshot: () => screens.size > 0 })

/** Nobody decides about photographs that they cannot see: then no key reaches them. */
export const arePhotographsCovered = () => screens.size > 0

/** Answers how to uncover them. */
export function coverPhotographs(): () => void {
  const screen = Symbol()
  screens.add(screen)
  covering.notifySubscribers()
  return () => {
    screens.delete(screen)
    covering.notifySubscribers()
  }
}

/** Each screen that lies over the photographs calls this, dialogs aside: they are known. */
export function useCoversPhotographs(isCovering = true): void {
  useLayoutEffect(() => (isCovering ? coverPhotographs() : undefined), [isCovering])
}

/** For what would show through, or lie above. */
export const useArePhotographsCovered = () => useSyncExternalStore(covering.subscribe, covering.getSnapshot)
