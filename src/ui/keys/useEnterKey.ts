import { isEditableElement } from './textFields.ts'
import { useDocumentKey } from './useDocumentKey.ts'

/**
 * Runs a dialog's main action when Enter is pressed anywhere in the window. Text fields, open menus and buttons that
 * lead away from the dialog (`data-closes-dialog`) keep the key for themselves. Otherwise the key does nothing else, so
 * that the focused button is not clicked as well. A key still held from opening the dialog is ignored.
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
