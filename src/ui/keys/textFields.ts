/**
 * Decides whether keys pressed on an element write text, going by editable content, text areas and
 * these input types.
 */
export const textInputTypes: readonly string[] = ['text', 'search', 'email', 'url', 'tel', 'password', 'number']

/** Whether keys typed into this element are text. */
export function isEditableElement(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false
  if (target.isContentEditable || target instanceof HTMLTextAreaElement) return true
  const editable = target.getAttribute('contenteditable')
  if (editable !== null && editable !== 'false') return true
  // Checkboxes and sliders are inputs too, but take no text.
  return target instanceof HTMLInputElement && textInputTypes.includes(target.type.toLowerCase() || 'text')
}
