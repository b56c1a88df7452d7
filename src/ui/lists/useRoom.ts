import { type RefObject, useLayoutEffect, useState } from 'react'
import type { Size } from '../../core/geometry.ts'

/** How large an element is on the page, its scroll bar included: a list must not be laid out anew when that appears. */
export function useRoom(element: RefObject<HTMLElement | null>): Size {
  const [room, setRoom] = useState({ width: 0, height: 0 })
  useLayoutEffect(() => {
    const { current } = element
    const measure = () => setRoom({ width: current!.offsetWidth, height: current!.offsetHeight })
    measure() // the observer tells only after a first painting
    const observer = new ResizeObserver(measure)
    observer.observe(current!)
    return () => observer.disconnect()
  }, [element])
  return room
}
