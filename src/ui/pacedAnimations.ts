const STEP_MS = 60

const endless = new Set<Animation>()
let clock: ReturnType<typeof setInterval> | undefined

/**
 * The window draws each change at once instead of waiting for the next tick of the screen: a key press is seen sooner. An
 * animation without end would then be drawn as fast as the processors can, so a clock of its own moves it on.
 */
export function paceEndlessAnimations(): void {
  document.addEventListener('animationstart', ({ target }) => {
    for (const animation of (target as Element).getAnimations({ subtree: true })) {
      if (endless.has(animation) || animation.effect?.getTiming().iterations !== Number.POSITIVE_INFINITY) continue
      animation.pause()
      endless.add(animation)
      animation.addEventListener('cancel', () => forget(animation), { once: true })
    }
    if (endless.size) clock ??= setInterval(step, STEP_MS)
  })
}

/** Its element has another look now. A step may have brought it back since. */
function forget(animation: Animation): void {
  endless.delete(animation)
  animation.cancel()
}

function step(): void {
  for (const animation of endless) {
    // asking for its state would have the styles of the page made anew
    if ((animation.effect as KeyframeEffect).target?.isConnected)
      animation.currentTime = Number(animation.currentTime) + STEP_MS
    else endless.delete(animation) // its element has gone
  }
  if (endless.size) return
  clearInterval(clock)
  clock = undefined
}
