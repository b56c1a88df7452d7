import { type RefObject, useLayoutEffect, useState } from 'react'
import type { Size } from '../../core/geometry.ts'

/** Returns the size of an element including its scroll bar, so that a list is not laid out again when that appears. */
export function useElementSize(element: RefObject<HTMLElement | null>): Size {
  const [room, setRoom] = useState({ width: 0, height: 0 })
  useLayoutEffect(() => {
    const { current } = element
    const measure = () => setRoom({ width: current!.offsetWidth, height: current!.offsetHeight })
    measure() // the observer would answer only after the first paint
    const observer = new ResizeObserver(measure)
    observer.observe(current!)
    return () => observer.disconnect()
  }, [element])
  return room
}
