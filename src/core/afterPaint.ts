/** A hidden window paints nothing, and what is due must happen all the same. */
const LATEST_MS = 60

const due: (() => void)[] = []
let scheduled = false

/** For what follows a change that is drawn already: it runs when the frame is on the screen. */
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

/** What hangs on a step takes longer than the step. While a key is held, it leaves that much time in between. */
const STEPS_MS = 20
let step: (() => void) | undefined
let steppedAt = Number.NEGATIVE_INFINITY
let stepTimer: ReturnType<typeof setTimeout> | undefined

/** For steps that may follow each other quickly: a later one makes the work of the former needless. */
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

/** Whoever acts on the result of the last key calls this first. */
export function finishNow(): void {
  scheduled = false
  for (const work of due.splice(0)) work()
  finishStep()
}
