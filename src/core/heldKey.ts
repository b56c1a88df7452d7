/** Somebody holds a key, and it comes again and again by itself. */
export const heldKey = { isRepeating: false }

const note = (event: Event & { repeat?: boolean }) => {
  heldKey.isRepeating = event.repeat ?? false
}
for (const type of ['keydown', 'keyup', 'blur']) globalThis.addEventListener?.(type, note, true)
