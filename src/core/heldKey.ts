/** Somebody holds a key, and it comes again and again by itself. Shift and its like are held for the sake of others. */
export const heldKey = { isRepeating: false }

const modifiers = ['Shift', 'Control', 'Alt', 'Meta']
const waiting = new Set<() => void>()

export function noteKey({ repeat = false, key = '' }: Partial<KeyboardEvent>): void {
  heldKey.isRepeating = repeat && !modifiers.includes(key)
  if (heldKey.isRepeating) return
  const due = [...waiting]
  waiting.clear()
  for (const work of due) work()
}
for (const type of ['keydown', 'keyup', 'blur'])
  globalThis.addEventListener?.(type, event => noteKey(event as KeyboardEvent), true)

/**
 * For what is needed of the photograph at which somebody stops, and not of those that a held key passes: it happens at
 * once unless a key is held. Gives what calls it off.
 */
export function onceReleased(work: () => void): () => void {
  if (heldKey.isRepeating) waiting.add(work)
  else work()
  return () => waiting.delete(work)
}
