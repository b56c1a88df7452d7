import { useDocumentKey } from './useDocumentKey.ts'

/** Listens to Escape before the focused view does, and by default keeps it from that view. */
export function useEscapeKey(
  callback: () => void,
  { stopPropagation = true, stopImmediatePropagation = false } = {},
): void {
  useDocumentKey('Escape', event => {
    if (stopPropagation) event.stopPropagation()
    if (stopImmediatePropagation) event.stopImmediatePropagation()
    callback()
  })
}
