import { useEffect } from 'react'
import { whenExpressionTokenValues } from '../../commands/whenTokens.ts'
import { appStore } from '../../core/store.ts'

/** Finds the active photograph in a list, or else the large picture. */
const ACTIVE_PHOTOGRAPH = '[data-image-id][aria-current="true"], [data-active-photograph] > *'

/**
 * Makes the menu key open the menu of the active photograph. By default, the browser opens one in the corner of the
 * window.
 */
export function useMenuKey(): void {
  useEffect(() => {
    const open = (event: MouseEvent) => {
      const focused = document.activeElement
      const isByKey = event.button < 0
      if (!isByKey || !(focused === document.body || focused?.closest('[role=listbox]'))) return
      const place = document.querySelector(ACTIVE_PHOTOGRAPH)
      if (!place || !whenExpressionTokenValues(appStore.getState(), focused).projectShortcut) return
      event.preventDefault()
      event.stopPropagation()
      const { x, y, width, height } = place.getBoundingClientRect()
      const middle = { clientX: x + width / 2, clientY: y + height / 2 }
      place.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true, button: 2, ...middle }))
    }
    addEventListener('contextmenu', open, true)
    return () => removeEventListener('contextmenu', open, true)
  }, [])
}
