import type { Page } from 'playwright-core'

interface Timing {
  painted: Promise<number>
}

/** Measures from the key event to the end of the frame that was painted after it. */
export function timeKeys(): void {
  addEventListener(
    'keydown',
    ({ timeStamp }) => {
      ;(globalThis as unknown as Timing).painted = new Promise(done =>
        requestAnimationFrame(() => {
          const afterPaint = new MessageChannel()
          afterPaint.port1.onmessage = () => done(performance.now() - timeStamp)
          afterPaint.port2.postMessage(null)
        }),
      )
    },
    true,
  )
}

/** Returns the time for the last key press. */
export const paintedAfterKey = (page: Page): Promise<number> =>
  page.evaluate(() => (globalThis as unknown as Timing).painted)
