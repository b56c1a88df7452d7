import { type RefObject, useLayoutEffect, useState } from 'react'

// Keys go to the dialog or menu that is open, or to the field that is being edited, and to nothing else. Afterwards
// they go back to where they went before. The mouse does not change that: keys stay with the photographs, unless
// someone goes from control to control with the keyboard.

/**
 * Open dialogs and menus, each with the elements that may get the keys after it. The first one that still exists gets
 * them.
 */
const layers = new Map<Element, Element[]>()

/** Gives a dialog or menu the keys while it is open, and then returns them to where they were. */
export function useFocusReturn(layer: RefObject<Element | null>, takesKeys = true): void {
  const [returnTargets] = useState(findReturnTargets) // read now, because a field in the dialog may take the keys at once
  useLayoutEffect(() => {
    const element = layer.current
    if (!element || !takesKeys) return
    layers.set(element, returnTargets)
    return () => {
      layers.delete(element)
      queueMicrotask(() => {
        const isTaken = document.activeElement !== document.body
        if (!isTaken) focus(returnTargets.find(place => place.isConnected))
      })
    }
  }, [layer, returnTargets, takesKeys])
}

/** Call it when a field is done with. The dialog or menu around it gets the keys back, or else the photographs. */
export function leaveField(field: HTMLElement): void {
  const layer = layerAround(field)
  if (layer) focus(layer)
  else field.blur()
}

/** Whether a menu is open. Keys then do not reach the photographs behind it. */
export const isMenuOpen = () => layers.keys().some(layer => !layer.matches('[aria-modal=true]'))

function findReturnTargets(): Element[] {
  const place = document.activeElement!
  const layer = layerAround(place)
  return layer ? [place, layer, ...layers.get(layer)!] : [place]
}

function layerAround(element: Element | null): Element | null {
  return !element || layers.has(element) ? element : layerAround(element.parentElement)
}

const focus = (place: Element | undefined) => (place as HTMLElement | undefined)?.focus({ preventScroll: true })

/** The element that had the keys when the mouse was pressed. */
let before: Element | null = null

function notePress({ target }: Event): void {
  before = document.activeElement
  // A press may close the menu around a field that is edited in place, or begin a drag. It would then lose its text.
  if (target !== before && before?.matches('input[data-hears-escape]')) leaveField(before as HTMLElement)
}

/**
 * Takes the keys from a control after a click or drag. In a dialog the control keeps them, unless the dialog shows
 * photographs.
 */
function leaveControl({ target }: Event): void {
  const control = document.activeElement
  if (!(control instanceof HTMLElement) || !control.matches('button, [role=slider]')) return
  if (control === before && !control.contains(target as Node)) return // it already had the keys before
  if (!layerAround(control) || control.closest('[data-shows-photographs]')) control.blur()
}
if (globalThis.document) {
  addEventListener('pointerdown', notePress, true)
  addEventListener('pointerup', leaveControl, true)
  addEventListener('contextmenu', event => event.button >= 0 && leaveControl(event), true) // runs before the menu opens
}
