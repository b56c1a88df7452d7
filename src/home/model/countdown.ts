interface Listener {
  /** Called once per frame with the progress from 0 to 1. */
  onProgress: (progress: number) => void
  onTimeout: () => void
}

/** Runs a countdown that can be paused. Each pause has a name, so that ending one does not end another. */
export function createCountdown(durationMs: number, { onProgress, onTimeout }: Listener) {
  const holds = new Set<string>()
  let remaining = durationMs
  let deadline: number | undefined
  let frame = 0

  function tick(): void {
    const left = deadline! - performance.now()
    onProgress(Math.min(Math.max((durationMs - left) / durationMs, 0), 1))
    if (left > 0) frame = requestAnimationFrame(tick)
    else {
      hold('finished')
      onTimeout()
    }
  }
  function hold(by: string): void {
    holds.add(by)
    if (deadline === undefined) return
    remaining = Math.max(0, deadline - performance.now())
    deadline = undefined
    cancelAnimationFrame(frame)
  }
  function release(by: string): void {
    holds.delete(by)
    if (holds.size || deadline !== undefined) return
    deadline = performance.now() + remaining
    frame = requestAnimationFrame(tick)
  }
  return { hold, release }
}
