import { useDocumentKey } from './useDocumentKey.ts'

export const textInputTypes: readonly string[] = ['text', 'search', 'email', 'url', 'tel', 'password', 'number']

/**
 * Enter anywhere in the window runs a dialog's main action, except in text fields. The key does nothing else then:
 * the focused button would be clicked as well.
 */
export function useEnterKey(
  callback: (event: KeyboardEvent) => void,
  { stopPropagation = true, ignoreOnTextFields = true } = {},
): void {
  useDocumentKey('Enter', event => {
    if (ignoreOnTextFields && isTextField(event.target)) return
    event.preventDefault()
    if (stopPropagation) event.stopPropagation()
    callback(event)
  })
}

export function isTextField(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false
  if (target instanceof HTMLInputElement) return textInputTypes.includes(target.type)
  return target.isContentEditable || target instanceof HTMLTextAreaElement
}
