import { appHistory } from '../../core/appHistory.ts'
import { deferringRoute } from './deferringRoute.ts'
import { toast } from './toast.ts'

const deferredToastsById = new Map<string, () => void>()
let stopWaiting: (() => void) | undefined

/** Shows a toast now, or when the photographer has left where notices are held back; of one id the last counts. */
export function showToastUnlessDeferred(id: string, show: () => void): void {
  if (!isDeferring()) {
    show()
    return
  }
  deferredToastsById.set(id, show)
  stopWaiting ??= appHistory.subscribe(showDeferred)
}

/** Of a toast that has become untrue, whether it is on screen or still held back. */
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
