/**
 * Returns a function that runs `call` at most once in `everyMs`: the first time at once, and once more at the end of a
 * burst.
 */
export function throttle(call: () => void, everyMs: number): () => void {
  let isWaiting = false
  let isDue = false
  const run = () => {
    isWaiting = true
    isDue = false
    setTimeout(() => {
      isWaiting = false
      if (isDue) run()
    }, everyMs)
    call()
  }
  return () => {
    if (isWaiting) isDue = true
    else run()
  }
}
