const STEP_MS = 60

/** What only fades, or takes as long as this, looks the same with every third step. */
const SLOW_MS = 5000

/** Shorter ones end after a few dozen frames. */
const LONG_MS = 2500

interface Paced {
  /** When it began, were it never paused. */
  start: number
  end: number
  isSlow: boolean
}
const paced = new Map<Animation, Paced>()
const started = new Set<Element>()
let clock: ReturnType<typeof setInterval> | undefined
let steps = 0

/**
 * The window draws each change at once instead of waiting for the next tick of the screen: a key press is seen sooner. An
 * animation that goes on would then be drawn as fast as the processors can, so a clock of its own moves it on.
 */
export function paceAnimations(): void {
  document.addEventListener('animationstart', ({ target }) => {
    if (!started.size) requestAnimationFrame(paceStarted) // still in this frame
    started.add(target as Element)
  })
}

/** All at once: after each that is paused, the next question would have the styles of the page made anew. */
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

/** Its element has another look now. A step may have brought it back since. */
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
    // asking for its state would have the styles of the page made anew
    const isThere = (animation.effect as KeyframeEffect).target?.isConnected
    if (isThere) animation.currentTime = Math.min(time, end)
    if (!isThere || time >= end) paced.delete(animation)
  }
  if (paced.size) return
  clearInterval(clock)
  clock = undefined
}
