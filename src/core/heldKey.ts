/** Somebody holds a key, and it comes again and again by itself. Shift and its like are held for the sake of others. */
export const heldKey = { isRepeating: false }

const modifiers = ['Shift', 'Control', 'Alt', 'Meta']
const note = ({ repeat = false, key = '' }: Event & { repeat?: boolean; key?: string }) => {
  heldKey.isRepeating = repeat && !modifiers.includes(key)
}
for (const type of ['keydown', 'keyup', 'blur']) globalThis.addEventListener?.(type, note, true)
