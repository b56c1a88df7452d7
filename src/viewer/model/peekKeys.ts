const PEEK_MS = 250

interface PeekKeys {
  /** Returns what the pressed key does if it is a zoom key and can zoom now. */
  zoomOf(event: KeyboardEvent): (() => void) | undefined
  isZoomed(): boolean
  leave(): void
}

/**
 * Handles the zoom keys. A tap zooms in or out. A key that is held longer zooms in only until it is released, wherever
 * the photographer has got to by then: to the end of the shoot, or into a dialog.
 */
export function createPeekKeys({ zoomOf, isZoomed, leave }: PeekKeys) {
  /** The zoom key that is held, by its place on the keyboard, and whether it has zoomed in. */
  let held: { place: string; pressedAt: number; hasZoomed: boolean } | null = null

  function handle(event: KeyboardEvent): void {
    const place = event.code || event.key
    if (event.type === 'keyup') {
      if (held?.place !== place) return
      event.preventDefault() // Space would also click the button that the mouse is pressing
      const isPeek = held.hasZoomed && event.timeStamp - held.pressedAt >= PEEK_MS
      held = null
      if (isPeek && isZoomed()) leave()
      return
    }
    if (!event.repeat && held?.place === place) held = null // the key was released in another window
    const zoom = zoomOf(event)
    if (!zoom) return
    event.preventDefault() // the menu has these keys too
    if (event.repeat) return
    held = { place, pressedAt: event.timeStamp, hasZoomed: !isZoomed() }
    zoom()
  }
  return { handle, isHeld: () => held !== null }
}
