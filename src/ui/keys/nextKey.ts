import { type RefObject, useLayoutEffect, useState } from 'react'

// Who gets the next key? What is open or being edited, alone. Once that is done with, keys go to where they went before,
// and the mouse leaves them there: with the photographs, unless somebody goes from control to control with the keyboard.

/** Dialogs and menus that are open, with the places that have the keys after each: the first one that is still there. */
const layers = new Map<Element, Element[]>()

/** A dialog or menu takes the keys when it opens, and gives them back when it goes. */
export function useKeysComeBack(layer: RefObject<Element | null>, takesKeys = true): void {
  const [wayBack] = useState(findWayBack) // a field in it may take the keys at once
  useLayoutEffect(() => {
    const element = layer.current
    if (!element || !takesKeys) return
    layers.set(element, wayBack)
    return () => {
      layers.delete(element)
      queueMicrotask(() => {
        const isTaken = document.activeElement !== document.body
        if (!isTaken) focus(wayBack.find(place => place.isConnected))
      })
    }
  }, [layer, wayBack, takesKeys])
}

/** For a field that is done with: the dialog or menu around it has the keys again, or else the photographs. */
export function leaveField(field: HTMLElement): void {
  const layer = layerAround(field)
  if (layer) focus(layer)
  else field.blur()
}

/** While a menu is open, no key is for the photographs behind it. */
export const isMenuOpen = () => layers.keys().some(layer => !layer.matches('[aria-modal=true]'))

function findWayBack(): Element[] {
  const place = document.activeElement!
  const layer = layerAround(place)
  return layer ? [place, layer, ...layers.get(layer)!] : [place]
}

function layerAround(element: Element | null): Element | null {
  return !element || layers.has(element) ? element : layerAround(element.parentElement)
}

const focus = (place: Element | undefined) => (place as HTMLElement | undefined)?.focus({ preventScroll: true })

/** What had the keys when the mouse was pressed. */
let before: Element | null = null

/** What was clicked or dragged. In a dialog it keeps the keys, save for one that shows photographs. */
function leaveControl({ target }: Event): void {
  const control = document.activeElement
  if (!(control instanceof HTMLElement) || !control.matches('button, [role=slider]')) return
  if (control === before && !control.contains(target as Node)) return // it had them already
  if (!layerAround(control) || control.closest('[data-shows-photographs]')) control.blur()
}
if (globalThis.document) {
  addEventListener('pointerdown', () => (before = document.activeElement), true)
  addEventListener('pointerup', leaveControl, true)
  addEventListener('contextmenu', event => event.button >= 0 && leaveControl(event), true) // before its menu opens
}
