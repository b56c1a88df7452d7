import { appHistory } from '../../core/appHistory.ts'
import { deferringRoute } from './deferringRoute.ts'
import { toast } from './toast.ts'

const deferredToastsById = new Map<string, () => void>()
let stopWaiting: (() => void) | undefined

/**
 * Shows a toast now, or once the photographer has left a screen that holds toasts back. Of several with the same id,
 * only the last is shown.
 */
export function showToastUnlessDeferred(id: string, show: () => void): void {
  if (!isDeferring()) {
    show()
    return
  }
  deferredToastsById.set(id, show)
  stopWaiting ??= appHistory.subscribe(showDeferred)
}

/** Removes a toast that is no longer true, whether it is on screen or still held back. */
export function clearDeferrableToast(id: string): void {
  deferredToastsById.delete(id)
  toast.clearToast(id)
}

function showDeferred(): void {
  if (isDeferring()) return
  stopWaiting?.()
  stopWaiting = undefined
  const shows = [...deferredToastsById.values()]
  deferredToastsById.clear()
  for (const show of shows) show()
}

const isDeferring = () => deferringRoute(appHistory.getSnapshot().pathname)
