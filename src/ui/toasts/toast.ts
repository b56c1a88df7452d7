import type { ReactNode } from 'react'
import type { MessageId, ValuesOf } from '../locales/messages.ts'
import { createToastQueue, type ToastOptions, type ToastType } from './queue.ts'

export const toastQueue = createToastQueue()

interface ShowToast {
  (content: ReactNode, options?: ToastOptions): void
  <Id extends MessageId>(message: { messageId: Id } & ValuesOf<Id>, options?: ToastOptions): void
}

/** Shows a message in the corner of the window, from a view or from anywhere else. */
export const toast = {
  success: showAs('success'),
  info: showAs('info'),
  error: showAs('error'),
  /** Shows content that draws its own box. */
  custom: showAs('custom'),
  clearToast: toastQueue.clearToast,
  clearToasts: toastQueue.clearToasts,
}

function showAs(type: ToastType): ShowToast {
  return (content: ReactNode | { messageId: MessageId }, options?: ToastOptions) =>
    toastQueue.showToast({ type, content, ...options })
}
