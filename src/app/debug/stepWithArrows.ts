let stop: (() => void) | undefined

/**
 * Shows the first item, and moves to the next or previous one with the arrow keys, in a circle. A new call ends the
 * previous one.
 */
export function stepWithArrows<One>(all: readonly One[], show: (one: One) => void): void {
  stop?.()
  let at = 0
  const step = (event: KeyboardEvent) => {
    const by = { ArrowRight: 1, ArrowLeft: -1 }[event.key]
    if (!by) return
    event.stopImmediatePropagation()
    at = (at + by + all.length) % all.length
    show(all[at]!)
  }
  addEventListener('keydown', step, true)
  stop = () => removeEventListener('keydown', step, true)
  show(all[0]!)
}
