import { noteKey } from '../src/core/heldKey.ts'
import { parseAccelerator } from '../src/ui/keys/accelerators.ts'

const page = new EventTarget()
/** What workflows that listen to keys need of a window. */
export const keyWindow = {
  document: { activeElement: null },
  HTMLElement: class {},
  innerWidth: 1280,
  addEventListener: page.addEventListener.bind(page),
}

/** Taps keys in that window, such as "Ctrl+A". */
export function press(combination: string): void {
  const { key, modifiers } = parseAccelerator(combination, 'windows')
  const held = (modifier: string) => modifiers.includes(modifier as never)
  const event = {
    key,
    code: combination,
    ctrlKey: held('ctrl'),
    altKey: held('alt'),
    shiftKey: held('shift'),
    metaKey: held('cmd'),
  }
  const timeStamp = performance.now() // only one, so that a slow machine does not count this as holding the key
  for (const type of ['keydown', 'keyup']) {
    const tapped = Object.assign(new Event(type, { cancelable: true }), event)
    noteKey(tapped)
    page.dispatchEvent(Object.defineProperty(tapped, 'timeStamp', { value: timeStamp }))
  }
}
