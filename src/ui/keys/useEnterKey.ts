import { isEditableElement } from './textFields.ts'
import { useDocumentKey } from './useDocumentKey.ts'

/**
 * Enter anywhere in the window runs a dialog's main action, except in text fields. The key does nothing else then:
 * the focused button would be clicked as well. Nor does it answer for a key still held from what opened the dialog.
 */
export function useEnterKey(
  callback: (event: KeyboardEvent) => void,
  { stopPropagation = true, ignoreOnTextFields = true } = {},
): void {
  useDocumentKey('Enter', event => {
    if (ignoreOnTextFields && isEditableElement(event.target)) return
    event.preventDefault()
    if (stopPropagation) event.stopPropagation()
    if (!event.repeat) callback(event)
  })
}
