/** So much of a long way is gone gently; the rest is a jump. A way across many scenes then takes no longer than a short one. */
const LONGEST = 4000

/**
 * Scrolls so that the eye can follow: a near place is reached gently as a whole. Gives what ends it. The wheel ends it too: then the list jumps to its aim, since a
 * glide that was broken off would leave it anywhere.
 */
export function glideTo(list: HTMLElement, side: 'left' | 'top', to: number, near: number): () => void {
  const position = () => (side === 'left' ? list.scrollLeft : list.scrollTop)
  const from = position()
  const way = Math.abs(to - from)
  if (way < near) {
    list.scrollTo({ [side]: to, behavior: 'smooth' })
    return () => {}
  }
  const hop = Math.min(LONGEST, way / 2)
  const passed = hop / (4.5 - (Math.min(10_000, way) / 10_000) ** 2)
  list.scrollTo({ [side]: from + Math.sign(to - from) * hop, behavior: 'smooth' })
  let last = from
  let still = 0
  let frame = requestAnimationFrame(function look() {
    const now = position()
    still = now === last ? still + 1 : 0
    last = now
    if (Math.abs(now - from) > passed || still > STILL) list.scrollTo({ [side]: to, behavior: 'instant' })
    else frame = requestAnimationFrame(look)
  })
  return () => cancelAnimationFrame(frame)
}

/** So many frames without a move: it begins a moment after it was asked for. */
const STILL = 10
