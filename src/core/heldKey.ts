export const heldKey = {
  /**
   * Whether a key is held and repeats by itself. Shift and other modifiers don't count: they are held for other keys.
   */
  isRepeating: false,
  /**
   * Whether a key repeats, or keys come too fast for the work that follows them. Loading pictures treats both alike.
   */
  isHurried: false,
  /** How often keys and mouse buttons have been pressed. Modifiers and repetitions don't count. */
  presses: 0,
}

const PAUSE_MS = 3000
let lastMoveAt = Number.NEGATIVE_INFINITY
const noteMove = () => {
  lastMoveAt = performance.now()
}
/** Whether the keyboard or mouse was used in the last seconds. Hints and offers wait for a pause. */
export const isUserActive = () => performance.now() - lastMoveAt < PAUSE_MS
for (const type of ['pointerdown', 'pointermove']) globalThis.addEventListener?.(type, noteMove, true)
globalThis.addEventListener?.('pointerdown', () => heldKey.presses++, true)

/**
 * Even the quickest hand leaves this much time between two keys on a quiet machine; on a busy one the timer itself
 * comes late.
 */
const KEY_GAP_MS = 60
let gapTimer: ReturnType<typeof setTimeout> | undefined

const modifiers = ['Shift', 'Control', 'Alt', 'AltGraph', 'Meta']
const waiting = new Set<() => void>()

export function noteKey({ type = 'keydown', repeat = false, key = '' }: Partial<KeyboardEvent>): void {
  noteMove()
  const isPressed = type === 'keydown' && !modifiers.includes(key)
  heldKey.isRepeating = repeat && isPressed
  if (isPressed) {
    if (!repeat) heldKey.presses++
    heldKey.isHurried = repeat || gapTimer !== undefined
    clearTimeout(gapTimer)
    gapTimer = repeat ? undefined : setTimeout(endHurry, KEY_GAP_MS)
  } else if (gapTimer === undefined) heldKey.isHurried = false
  if (!heldKey.isHurried) release()
}
for (const type of ['keydown', 'keyup', 'blur'])
  globalThis.addEventListener?.(type, event => noteKey(event as KeyboardEvent), true)

function endHurry(): void {
  gapTimer = undefined
  heldKey.isHurried = false
  release()
}

function release(): void {
  const due = [...waiting]
  waiting.clear()
  for (const work of due) work()
}

/**
 * Runs work that is needed only for the photograph at which the photographer stops, not for those passed on the way. It
 * runs at once, or, while a key is held or keys come too fast, as soon as that ends. Returns a function that cancels
 * it.
 */
export function onceReleased(work: () => void): () => void {
  if (heldKey.isHurried) waiting.add(work)
  else work()
  return () => waiting.delete(work)
}
