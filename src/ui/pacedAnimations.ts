const STEP_MS = 60

/** With their ends, if they have one. */
const paced = new Map<Animation, number>()
let clock: ReturnType<typeof setInterval> | undefined

/**
 * The window draws each change at once instead of waiting for the next tick of the screen: a key press is seen sooner. An
 * animation that repeats would then be drawn as fast as the processors can, so a clock of its own moves it on.
 */
export function paceAnimations(): void {
  document.addEventListener('animationstart', ({ target }) => {
    for (const animation of (target as Element).getAnimations({ subtree: true })) {
      const { iterations = 1, endTime } = animation.effect?.getComputedTiming() ?? {}
      if (paced.has(animation) || iterations <= 2) continue
      animation.pause()
      paced.set(animation, Number(endTime))
      animation.addEventListener('cancel', () => forget(animation), { once: true })
    }
    if (paced.size) clock ??= setInterval(step, STEP_MS)
  })
}

/** Its element has another look now. A step may have brought it back since. */
function forget(animation: Animation): void {
  paced.delete(animation)
  animation.cancel()
}

function step(): void {
  for (const [animation, end] of paced) {
    const time = Number(animation.currentTime) + STEP_MS
    // asking for its state would have the styles of the page made anew
    const isThere = (animation.effect as KeyframeEffect).target?.isConnected
    if (isThere) animation.currentTime = Math.min(time, end)
    if (!isThere || time >= end) paced.delete(animation)
  }
  if (paced.size) return
  clearInterval(clock)
  clock = undefined
}
