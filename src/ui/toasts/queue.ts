import type { ReactNode } from 'react'
import type { MessageId } from '../locales/messages.ts'

export type ToastType = 'success' | 'info' | 'error' | 'custom'
/** The content of a toast. A message is translated when it is drawn. */
export type ToastContent = ReactNode | ToastMessage
export interface ToastMessage {
  messageId: MessageId
  values?: object
}

export interface ToastOptions {
  /** Set this for a toast that is to be replaced or cleared later. */
  id?: string
  /** Milliseconds, at most 10,000. */
  duration?: number
  /** Keeps the toast until it is cleared or replaced. */
  persistent?: boolean
  /** Called when the photographer has closed the toast. */
  onClose?: () => void
  survivesNavigation?: boolean
  /** The address that a link under the text opens. */
  url?: string
  urlText?: string
  spinner?: boolean
}
export interface Toast extends ToastOptions {
  id: string
  type: ToastType
  content: ToastContent
}
export type ToastRequest = Omit<Toast, 'id'> & { id?: string }

const mostPassingToasts = 3
const defaultDuration = 3000
const longestDuration = 10_000

export type ToastQueue = ReturnType<typeof createToastQueue>

/** Holds the toasts on screen, oldest first. New ones wait until the window is idle. */
export function createToastQueue() {
  let toasts: readonly Toast[] = []
  let counter = 0
  const expiries = new Map<string, ReturnType<typeof setTimeout>>()
  const pending = new Map<string, { cancel: () => void; survivesNavigation?: boolean }>()
  const listeners = new Set<() => void>()

  function showToast(request: ToastRequest): void {
    const toast = { ...request, id: request.id ?? `unkeyed-toast-${++counter}` }
    pending.get(toast.id)?.cancel()
    const cancel = whenIdle(() => {
      pending.delete(toast.id)
      apply(toast)
    })
    pending.set(toast.id, { cancel, survivesNavigation: toast.survivesNavigation })
  }

  function apply(toast: Toast): void {
    stopExpiry(toast.id)
    if (!toast.persistent) {
      const duration = Math.min(toast.duration ?? defaultDuration, longestDuration)
      expiries.set(
        toast.id,
        setTimeout(() => change(toasts.filter(shown => shown !== toast)), duration), // a newer toast may have the same id
      )
    }
    const isShown = toasts.some(({ id }) => id === toast.id)
    const next = isShown ? toasts.map(shown => (shown.id === toast.id ? toast : shown)) : [...toasts, toast]
    const passing = next.filter(({ persistent }) => !persistent)
    const pushedOut = passing.slice(0, Math.max(0, passing.length - mostPassingToasts))
    change(next.filter(shown => !pushedOut.includes(shown)))
  }

  function clearToast(id: string): void {
    clearWhere(candidate => candidate.id === id)
  }

  /** Clears all toasts. With `navigation`, those that survive a change of the route stay. */
  function clearToasts({ navigation = false } = {}): void {
    clearWhere(({ survivesNavigation }) => !(navigation && survivesNavigation))
  }

  function clearWhere(isCleared: (toast: { id: string; survivesNavigation?: boolean }) => boolean): void {
    for (const [id, { cancel, survivesNavigation }] of pending) {
      if (!isCleared({ id, survivesNavigation })) continue
      cancel()
      pending.delete(id)
    }
    change(toasts.filter(toast => !isCleared(toast)))
  }

  function change(next: readonly Toast[]): void {
    if (next.length === toasts.length && next.every((toast, index) => toast === toasts[index])) return
    for (const { id } of toasts) if (!next.some(toast => toast.id === id)) stopExpiry(id)
    toasts = next
    for (const notify of listeners) notify()
  }

  function stopExpiry(id: string): void {
    clearTimeout(expiries.get(id))
    expiries.delete(id)
  }

  return {
    showToast,
    clearToast,
    clearToasts,
    current: () => toasts,
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}

function whenIdle(run: () => void): () => void {
  if (typeof requestIdleCallback === 'undefined') {
    const timer = setTimeout(run)
    return () => clearTimeout(timer)
  }
  const handle = requestIdleCallback(run, { timeout: 1000 })
  return () => cancelIdleCallback(handle)
}
