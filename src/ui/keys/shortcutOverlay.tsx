/*
 * Keeps whether the shortcut panel is visible, and shares that state and its controls through
 * separate contexts. Components that only open or close the panel therefore don't render again
 * when it changes.
 */
import { createContext, type ReactNode, useContext, useMemo, useState } from 'react'

interface ShortcutOverlayControls {
  showShortcuts(): void
  hideShortcuts(): void
  toggleShortcuts(): void
}

const VisibleContext = createContext(false)
/**
 * Outside a provider the controls do nothing.
 */
const ControlsContext = createContext<ShortcutOverlayControls>({
  showShortcuts() {},
  hideShortcuts() {},
  toggleShortcuts() {},
})

/** Returns functions that open and close the panel with all shortcuts. */
export const useShortcutOverlay = () => useContext(ControlsContext)
export const useIsShortcutOverlayVisible = () => useContext(VisibleContext)

export function ShortcutOverlayProvider({ children }: { children: ReactNode }) {
  const [isVisible, setVisible] = useState(false)
  const controls = useMemo(
    () => ({
      showShortcuts: () => setVisible(true),
      hideShortcuts: () => setVisible(false),
      // Works from the current state, since this function is created only once.
      toggleShortcuts: () => setVisible(visible => !visible),
    }),
    [],
  )
  return (
    <ControlsContext value={controls}>
      <VisibleContext value={isVisible}>{children}</VisibleContext>
    </ControlsContext>
  )
}
