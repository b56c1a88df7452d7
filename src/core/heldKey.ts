export const heldKey = {
  /** Somebody holds a key, and it comes again and again by itself. Shift and its like are held for the sake of others. */
  isRepeating: false,
  lastPressedAt: Number.NEGATIVE_INFINITY,
}

const PAUSE_MS = 3000
/** Somebody looks through photographs key by key: what only offers something waits for a pause. */
export const isInRhythm = () => performance.now() - heldKey.lastPressedAt < PAUSE_MS

const modifiers = ['Shift', 'Control', 'Alt', 'Meta']
const waiting = new Set<() => void>()

export function noteKey({ repeat = false, key = '' }: Partial<KeyboardEvent>): void {
  heldKey.lastPressedAt = performance.now()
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
