import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { Size } from '../../core/geometry.ts'
import type { PanAndZoom } from '../../images/viewer.ts'
import { contentOffset, panBy, type ZoomBounds, zoomAt } from '../model/panZoom.ts'

interface PanZoomGestures {
  container: HTMLElement | null
  /** At the present zoom. */
  contentSize?: Size
  panAndZoom: PanAndZoom
  onChange: (change: Partial<PanAndZoom>) => void
  /** A press that moved nothing. */
  onClick?: (event: MouseEvent) => void
  zoomBounds?: ZoomBounds
}

const clickTolerance = 0.0015
const defaultBounds: ZoomBounds = { min: 0.25, max: 4 }

/** Moves a picture with the mouse, and zooms it with the wheel. */
export function usePanZoomGestures({
  container,
  contentSize,
  panAndZoom,
  onChange,
  onClick,
  zoomBounds = defaultBounds,
}: PanZoomGestures): { offset: { x: number; y: number }; isDragging: boolean } {
  const box = useBox(container)
  const drag = useRef<{ x: number; y: number; position: PanAndZoom['position'] }>(null)
  const [isDragging, setDragging] = useState(false)

  const press = useEffectEvent((event: MouseEvent) => {
    if (!contentSize || drag.current || event.button !== 0) return
    drag.current = { x: event.clientX, y: event.clientY, position: panAndZoom.position }
    setDragging(true)
  })
  const move = useEffectEvent((event: MouseEvent) => {
    if (!drag.current || !contentSize || !box) return
    const { x, y, position } = drag.current
    const delta = { x: x - event.clientX, y: y - event.clientY }
    onChange({ position: panBy(position, delta, box, contentSize) })
  })
  const release = useEffectEvent((event: MouseEvent) => {
    if (!drag.current) return
    const { position } = drag.current
    drag.current = null
    setDragging(false)
    const moved = Math.max(Math.abs(panAndZoom.position.x - position.x), Math.abs(panAndZoom.position.y - position.y))
    if (moved < clickTolerance) onClick?.(event)
  })
  const turn = useEffectEvent((event: WheelEvent) => {
    if (!contentSize || !box) return
    event.preventDefault()
    if (event.metaKey || event.ctrlKey) {
      const pointer = { x: event.clientX - box.left, y: event.clientY - box.top }
      onChange(zoomAt(panAndZoom, pointer, event.deltaY, box, contentSize, zoomBounds))
    } else {
      const delta = { x: event.deltaX, y: event.deltaY }
      onChange({ position: panBy(panAndZoom.position, delta, box, contentSize) })
    }
  })

  useEffect(() => {
    if (!container) return
    const stop = new AbortController()
    const { signal } = stop
    container.addEventListener('mousedown', event => press(event), { signal })
    container.addEventListener('wheel', event => turn(event), { signal, passive: false })
    window.addEventListener('mousemove', event => move(event), { signal })
    window.addEventListener('mouseup', event => release(event), { signal })
    return () => stop.abort()
  }, [container])

  const offset = contentSize && box ? contentOffset(panAndZoom.position, box, contentSize) : { x: 0, y: 0 }
  return { offset, isDragging }
}

/** The container's place, read anew only when its size changes. */
function useBox(container: HTMLElement | null): DOMRect | null {
  const [box, setBox] = useState<DOMRect | null>(null)
  useEffect(() => {
    if (!container) return
    const observer = new ResizeObserver(() => setBox(container.getBoundingClientRect()))
    observer.observe(container)
    return () => observer.disconnect()
  }, [container])
  return box
}
