import { useEffect, useEffectEvent } from 'react'
import { finishPress } from './press.ts'

/**
 * Listens to one key anywhere in the window, before the focused view does. Keys that compose a character are ignored.
 */
export function useDocumentKey(key: string, onPress: (event: KeyboardEvent) => void, enabled = true): void {
  const press = useEffectEvent(onPress)
  useEffect(() => {
    if (!enabled) return
    const listener = (event: KeyboardEvent) => {
      if (event.key !== key || event.isComposing) return
      finishPress() // the key may close the view with what was pressed
      press(event)
    }
    document.addEventListener('keydown', listener, true)
    return () => document.removeEventListener('keydown', listener, true)
  }, [key, enabled])
}
