/*
 * Turns pointer and wheel input into pan positions for the zoomed photograph. A press records its
 * starting point and the pan position at that moment; later moves are measured against both, and
 * the release decides whether it was a drag or a click. The press lives in a ref because the
 * handlers need it at once, while isDragging is state because the view renders it.
 */
import { type PointerEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import type { Point } from '../../../core/geometry.ts'
import { appStore } from '../../../core/store.ts'
import { CLICK_PX, hasClosedMenu } from '../../../ui/keys/press.ts'
import { panBy } from '../../model/panZoom.ts'
import { leaveZoom, panTo } from '../../zoom.ts'
import { selectZoomContentSize, selectZoomPanPosition } from '../../zoomView.ts'

/** Moves the zoomed photograph with the mouse and its wheel, once a frame at most. A click leaves the zoom. */
export function useZoomPan(viewport: HTMLElement | null) {
  const [isDragging, setDragging] = useState(false)
  const press = useRef<{ at: Point; from: Point; hasMoved: boolean } | null>(null)
  const frame = useRef(0)

  function start(event: PointerEvent): void {
    event.preventDefault()
    const from = selectZoomPanPosition(appStore.getState())?.relative
    // Only the main button starts a press, and buttons and sliders inside the viewport keep their
    // own use of the pointer.
    if (event.button !== 0 || !from || (event.target as Element).closest('button, [role=slider]')) return
    press.current = { at: { x: event.clientX, y: event.clientY }, from, hasMoved: false }
    setDragging(true)
  }
  const move = useEffectEvent(({ clientX, clientY }: globalThis.PointerEvent) => {
    const started = press.current
    if (!started) return
    // Once true it stays true, so a drag that returns to its starting point does not count as a
    // click.
    started.hasMoved ||= Math.hypot(clientX - started.at.x, clientY - started.at.y) > CLICK_PX
    if (!started.hasMoved) return
    // Dropping the waiting frame loses no movement, since each delta covers the whole way from the
    // press: pressed at x 100 and now at 130 gives -30, whatever came between.
    cancelAnimationFrame(frame.current)
    frame.current = requestAnimationFrame(() =>
      pan(started.from, { x: started.at.x - clientX, y: started.at.y - clientY }),
    )
  })
  const release = useEffectEvent(({ type }: globalThis.PointerEvent) => {
    const started = press.current
    if (!started) return
    press.current = null
    setDragging(false)
    // A pointercancel ends the press too, but must not leave the zoom.
    if (!started.hasMoved && type === 'pointerup' && !hasClosedMenu()) leaveZoom('click')
  })
  const turn = useEffectEvent((event: WheelEvent) => {
    event.preventDefault()
    const from = selectZoomPanPosition(appStore.getState())?.relative
    if (from) pan(from, { x: event.deltaX, y: event.deltaY })
  })

  useEffect(() => {
    const stop = new AbortController()
    const { signal } = stop
    addEventListener('pointermove', event => move(event), { signal })
    addEventListener('pointerup', event => release(event), { signal })
    addEventListener('pointercancel', event => release(event), { signal })
    // preventDefault in turn works only in a listener that is not passive.
    viewport?.addEventListener('wheel', event => turn(event), { signal, passive: false })
    return () => {
      stop.abort()
      cancelAnimationFrame(frame.current)
    }
  }, [viewport])

  return { isDragging, start }
}

function pan(from: Point, delta: Point): void {
  const size = selectZoomContentSize(appStore.getState())
  if (!size) return
  const room = { width: size.viewportWidth, height: size.viewportHeight }
  panTo(panBy(from, delta, room, { width: size.contentWidth, height: size.contentHeight }))
}
