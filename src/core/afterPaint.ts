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

export const isAnythingDue = (): boolean => due.length > 0

/** Whoever acts on the result of the last key calls this first. */
export function finishNow(): void {
  scheduled = false
  for (const work of due.splice(0)) work()
}
