/**
 * The most pixels that are scrolled smoothly. The list jumps the rest, so that a way across many scenes takes no longer
 * than a short one.
 */
const LONGEST = 4000

/**
 * Scrolls so that the eye can follow. A position nearer than `near` is reached smoothly all the way. Returns a function
 * that stops it. The wheel stops it too: the list then jumps to its aim, since a broken-off glide would leave it
 * anywhere.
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

/** After this many frames without a move, the list does not glide any more. It starts a moment after the request. */
const STILL = 10
