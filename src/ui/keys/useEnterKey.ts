import { isEditableElement } from './textFields.ts'
import { useDocumentKey } from './useDocumentKey.ts'

/**
 * Enter anywhere in the window runs a dialog's main action, except in text fields, in an open menu, and on a button that
 * leads away from it (`data-closes-dialog`). The key does nothing else then: the focused button would be clicked as well. Nor does it
 * answer for a key still held from what opened the dialog.
 */
export function useEnterKey(
  callback: (event: KeyboardEvent) => void,
  { stopPropagation = true, ignoreOnTextFields = true, enabled = true } = {},
): void {
  const press = (event: KeyboardEvent) => {
    if (ignoreOnTextFields && isEditableElement(event.target)) return
    if (event.target instanceof Element && event.target.closest('[role=menu]')) return
    event.preventDefault()
    if (stopPropagation) event.stopPropagation()
    if (event.repeat) return
    const away = event.target instanceof Element && event.target.closest<HTMLElement>('[data-closes-dialog]')
    if (away) away.click()
    else callback(event)
  }
  useDocumentKey('Enter', press, enabled)
}
