export const heldKey = {
  /** Somebody holds a key, and it comes again and again by itself. Shift and its like are held for the sake of others. */
  isRepeating: false,
  /** The same, or keys come faster than the page gets to what follows them: for pictures that makes no difference. */
  isHurried: false,
}

const PAUSE_MS = 3000
let lastMoveAt = Number.NEGATIVE_INFINITY
const noteMove = () => {
  lastMoveAt = performance.now()
}
/** Somebody looks through photographs key by key, or click by click: what only offers something waits for a pause. */
export const isInRhythm = () => performance.now() - lastMoveAt < PAUSE_MS
for (const type of ['pointerdown', 'pointermove']) globalThis.addEventListener?.(type, noteMove, true)

/** On a quiet machine this passes between two keys of the quickest hand; on a busy one the timer itself comes late. */
const BREATH_MS = 60
let breathing: ReturnType<typeof setTimeout> | undefined

const modifiers = ['Shift', 'Control', 'Alt', 'Meta']
const waiting = new Set<() => void>()

export function noteKey({ type = 'keydown', repeat = false, key = '' }: Partial<KeyboardEvent>): void {
  noteMove()
  const isPressed = type === 'keydown' && !modifiers.includes(key)
  heldKey.isRepeating = repeat && isPressed
  if (isPressed) {
    heldKey.isHurried = repeat || breathing !== undefined
    clearTimeout(breathing)
    breathing = repeat ? undefined : setTimeout(breathe, BREATH_MS)
  } else if (breathing === undefined) heldKey.isHurried = false
  if (!heldKey.isHurried) release()
}
for (const type of ['keydown', 'keyup', 'blur'])
  globalThis.addEventListener?.(type, event => noteKey(event as KeyboardEvent), true)

function breathe(): void {
  breathing = undefined
  heldKey.isHurried = false
  release()
}

function release(): void {
  const due = [...waiting]
  waiting.clear()
  for (const work of due) work()
}

/**
 * For what is needed of the photograph at which somebody stops, and not of those that they hurry past: it happens at
 * once unless a key is held, or comes too soon. Gives what calls it off.
 */
export function onceReleased(work: () => void): () => void {
  if (heldKey.isHurried) waiting.add(work)
  else work()
  return () => waiting.delete(work)
}
