import { useLayoutEffect } from 'react'

const screens = new Set<symbol>()

/** Nobody decides about photographs that they cannot see: then no key reaches them. */
export const arePhotographsCovered = () => screens.size > 0

/** Answers how to uncover them. */
export function coverPhotographs(): () => void {
  const screen = Symbol()
  screens.add(screen)
  return () => void screens.delete(screen)
}

/** Each screen that lies over the photographs calls this, dialogs aside: they are known. */
export function useCoversPhotographs(isCovering = true): void {
  useLayoutEffect(() => (isCovering ? coverPhotographs() : undefined), [isCovering])
}
