const PEEK_MS = 250

interface PeekKeys {
  /** Returns what the pressed key does if it is a zoom key and can zoom now. */
  zoomOf(event: KeyboardEvent): (() => void) | undefined
  isZoomed(): boolean
  leave(): void
}

/** Handles the zoom keys. A tap zooms in or out. A key that is held longer zooms in only until it is released. */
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
