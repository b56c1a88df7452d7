export const heldKey = {
  /** Somebody holds a key, and it comes again and again by itself. Shift and its like are held for the sake of others. */
  isRepeating: false,
}

const PAUSE_MS = 3000
let lastMoveAt = Number.NEGATIVE_INFINITY
const noteMove = () => {
  lastMoveAt = performance.now()
}
/** Somebody looks through photographs key by key, or click by click: what only offers something waits for a pause. */
export const isInRhythm = () => performance.now() - lastMoveAt < PAUSE_MS
for (const type of ['pointerdown', 'pointermove']) globalThis.addEventListener?.(type, noteMove, true)

const modifiers = ['Shift', 'Control', 'Alt', 'Meta']
const waiting = new Set<() => void>()

export function noteKey({ repeat = false, key = '' }: Partial<KeyboardEvent>): void {
  noteMove()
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
