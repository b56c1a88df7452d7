const PEEK_MS = 250

interface PeekKeys {
  /** What the pressed key does, if it is one that zooms and can do so now. */
  zoomOf(event: KeyboardEvent): (() => void) | undefined
  isZoomed(): boolean
  leave(): void
}

/** A tap zooms in or out; a key that was held down for longer leaves the zoom again when it comes up. */
export function createPeekKeys({ zoomOf, isZoomed, leave }: PeekKeys) {
  let pressedAt: number | null = null

  function handle(event: KeyboardEvent): void {
    const zoom = zoomOf(event)
    if (!zoom) return
    event.preventDefault() // the menu has these keys too
    if (event.type === 'keyup') {
      const isHeld = pressedAt !== null && event.timeStamp - pressedAt >= PEEK_MS
      pressedAt = null
      if (isHeld && isZoomed()) leave()
    } else if (!event.repeat) {
      pressedAt = isZoomed() ? null : event.timeStamp
      zoom()
    }
  }
  return { handle, isHeld: () => pressedAt !== null }
}
