import { useUiHost } from '../host.tsx'
import { type Translate, useTranslation } from '../locales/useTranslation.ts'
import type { ToastOptions } from './queue.ts'
import { ToastHost } from './ToastHost.tsx'
import { toast } from './toast.ts'

/** Shows all toasts, including those that the main process requests. */
export function ToastIpcBridge() {
  const { useIpcListener, useToastSurroundings } = useUiHost()
  const { t } = useTranslation()
  useIpcListener('show-toast', (...request: MainProcessToast) => showMainProcessToast(t, ...request))
  useIpcListener('clear-toast', toast.clearToast)
  return <ToastHost largeTopMargin={useToastSurroundings().isProjectView} />
}

export type MainProcessToast = [text: string, type?: string, options?: ToastOptions & { values?: object }]

/** Shows a toast of the main process. Texts that begin with "toast." are ids of messages. */
export function showMainProcessToast(
  t: Translate,
  ...[text, type = 'info', { values, ...options } = {}]: MainProcessToast
): void {
  if (type !== 'info' && type !== 'success' && type !== 'error' && type !== 'custom') return
  const translate = (id: string, values?: object) =>
    id.startsWith('toast.') ? t({ id, values } as unknown as Parameters<Translate>[0]) : id
  const urlText = options.urlText && (translate(options.urlText) as string)
  toast[type](translate(text, values), { ...options, ...(urlText && { urlText }) })
}
