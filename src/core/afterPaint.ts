/** A hidden window never paints, but the work must still run. */
const LATEST_MS = 60

const due: (() => void)[] = []
let scheduled = false

/** Runs work after the next paint, for what follows a change that is already drawn. */
export function afterPaint(work: () => void): void {
  due.push(work)
  if (scheduled) return
  scheduled = true
  const timer = setTimeout(finishNow, LATEST_MS)
  requestAnimationFrame(() => {
    clearTimeout(timer)
    const painted = new MessageChannel()
    painted.port1.onmessage = finishNow
    painted.port2.postMessage(null)
  })
}

/**
 * The follow-up work of a step takes longer than the step. While a key is held, there is this much time between two
 * runs.
 */
const STEPS_MS = 20
let step: (() => void) | undefined
let steppedAt = Number.NEGATIVE_INFINITY
let stepTimer: ReturnType<typeof setTimeout> | undefined

/** Runs the follow-up work of a step after the paint. When steps come quickly, only the work of the last one runs. */
export function afterStep(work: () => void): void {
  step = work
  const wait = steppedAt + STEPS_MS - performance.now()
  if (wait <= 0) afterPaint(finishStep)
  else stepTimer ??= setTimeout(finishStep, wait)
}

function finishStep(): void {
  clearTimeout(stepTimer)
  stepTimer = undefined
  const work = step
  step = undefined
  if (!work) return
  work()
  steppedAt = performance.now()
}

/** Runs all waiting work now. Call it before you act on the result of the last key. */
export function finishNow(): void {
  scheduled = false
  for (const work of due.splice(0)) work()
  finishStep()
}
// A press belongs to the photograph on the screen, whose controls may still be those of the former one.
globalThis.addEventListener?.('pointerdown', finishNow, true)
