const STEP_MS = 60

/** Animations that only fade or take at least this long look the same with a third of the steps. */
const SLOW_MS = 5000

/** Shorter animations end after a few dozen frames, so they are left alone. */
const LONG_MS = 2500

interface Paced {
  /** The time at which it would have begun if it had never been paused. */
  start: number
  end: number
  isSlow: boolean
}
const paced = new Map<Animation, Paced>()
const started = new Set<Element>()
let clock: ReturnType<typeof setInterval> | undefined
let steps = 0

/**
 * Slows down long animations. The window draws each change at once instead of waiting for the next frame of the screen,
 * so that key presses show sooner. An endless animation would then be drawn as fast as the processor can, so a timer
 * advances it instead.
 */
export function paceAnimations(): void {
  document.addEventListener('animationstart', ({ target }) => {
    if (!started.size) requestAnimationFrame(paceStarted) // still in this frame
    started.add(target as Element)
  })
}

/**
 * Reads all animations before it pauses any. Otherwise, the browser would compute the page's styles again after each
 * pause.
 */
function paceStarted(): void {
  const found = [...started].flatMap(element => element.getAnimations({ subtree: true }))
  started.clear()
  const now = performance.now()
  const long = [...new Set(found)].flatMap(animation => {
    const effect = animation.effect as KeyframeEffect
    const { duration, endTime } = effect.getComputedTiming()
    if (paced.has(animation) || Number(endTime) < LONG_MS) return []
    const isSlow = Number(duration) >= SLOW_MS || effect.getKeyframes().every(({ opacity }) => opacity !== undefined)
    return { animation, start: now - Number(animation.currentTime), end: Number(endTime), isSlow }
  })
  for (const { animation, ...timing } of long) {
    animation.pause()
    paced.set(animation, timing)
    animation.addEventListener('cancel', () => forget(animation), { once: true })
  }
  if (paced.size) clock ??= setInterval(step, STEP_MS)
}

/**
 * Forgets an animation whose element has changed its look. Cancelling it again is needed, because a step may have
 * brought it back since.
 */
function forget(animation: Animation): void {
  paced.delete(animation)
  animation.cancel()
}

function step(): void {
  const now = performance.now()
  const areSlowOnesDue = ++steps % 3 === 0
  for (const [animation, { start, end, isSlow }] of paced) {
    if (isSlow && !areSlowOnesDue) continue
    const time = now - start
    // reading its state would make the browser compute the page's styles again
    const isThere = (animation.effect as KeyframeEffect).target?.isConnected
    if (isThere) animation.currentTime = Math.min(time, end)
    if (!isThere || time >= end) paced.delete(animation)
  }
  if (paced.size) return
  clearInterval(clock)
  clock = undefined
}
