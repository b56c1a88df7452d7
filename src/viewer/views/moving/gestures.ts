import type { Size } from '../../../core/geometry.ts'
import type { PanAndZoom } from '../../../images/viewer.ts'
import { panBy, type ZoomBounds, zoomAt } from '../../model/panZoom.ts'
import type { MovableView } from './movableView.ts'

interface Gestures {
  view: MovableView
  /** Returns the size of the photograph at the current zoom, or null until it is known. */
  contentSize: () => Size | null
  bounds: ZoomBounds
  /** Called after a press that moved nothing. */
  onClick?: () => void
}

const CLICK_TOLERANCE = 0.0015

/**
 * Moves a photograph with the mouse or its wheel, and zooms it with Ctrl or Cmd and the wheel. Returns a function that
 * stops this.
 */
export function listenToGestures(container: HTMLElement, { view, contentSize, bounds, onClick }: Gestures): () => void {
  const stop = new AbortController()
  const { signal } = stop
  let press: { x: number; y: number; position: PanAndZoom['position'] } | null = null

  container.addEventListener(
    'pointerdown',
    event => {
      if (event.button !== 0 || !contentSize()) return
      container.setPointerCapture(event.pointerId)
      press = { x: event.clientX, y: event.clientY, position: view.getSnapshot().position }
    },
    { signal },
  )
  container.addEventListener(
    'pointermove',
    event => {
      const content = contentSize()
      if (!press || !content) return
      const delta = { x: press.x - event.clientX, y: press.y - event.clientY }
      view.change({ position: panBy(press.position, delta, container.getBoundingClientRect(), content) })
    },
    { signal },
  )
  container.addEventListener(
    'pointerup',
    () => {
      if (!press) return
      const { position: from } = press
      const { position } = view.getSnapshot()
      press = null
      if (Math.max(Math.abs(position.x - from.x), Math.abs(position.y - from.y)) < CLICK_TOLERANCE) onClick?.()
    },
    { signal },
  )
  container.addEventListener('pointercancel', () => void (press = null), { signal })
  container.addEventListener(
    'wheel',
    event => {
      event.preventDefault()
      const content = contentSize()
      if (!content) return
      const room = container.getBoundingClientRect() // the container may have moved since
      if (event.metaKey || event.ctrlKey) {
        const pointer = { x: event.clientX - room.left, y: event.clientY - room.top }
        view.change(zoomAt(view.getSnapshot(), pointer, event.deltaY, room, content, bounds))
      } else {
        const delta = { x: event.deltaX, y: event.deltaY }
        view.change({ position: panBy(view.getSnapshot().position, delta, room, content) })
      }
    },
    { signal, passive: false },
  )
  return () => stop.abort()
}
