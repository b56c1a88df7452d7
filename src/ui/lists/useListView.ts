import { type RefObject, useEffect, useLayoutEffect, useState } from 'react'
import { flushSync } from 'react-dom'
import { heldKey } from '../../core/heldKey.ts'
import { glideTo } from './glide.ts'
import type { Span } from './lines.ts'
import {
  type Following,
  initialView,
  isComplete,
  itemsIn,
  type ListLayout,
  linesInSight,
  scrolled,
  scrolledToItem,
  withLayout,
  withNextLine,
} from './listView.ts'

interface ListViewOptions extends Omit<ListLayout, 'room'> {
  isHorizontal?: boolean
  /** Returns how to go to the item that has just become active. */
  following: () => Following
}

interface ShownList {
  /** The positions of the mounted items, a few more than are visible. */
  drawn: Span
  /** The positions of the visible items. */
  seen: Span
  /** The scroll position of the list. */
  start: number
  /** Scrolls an item to the middle. */
  reveal(position: number): void
}

/**
 * Does what every long list needs: only visible items are mounted, the active item stays visible, and nothing jumps
 * when others are added or removed. `room` is the visible length of the list, in the direction in which it scrolls.
 */
export function useListView(list: RefObject<HTMLElement | null>, room: number, options: ListViewOptions): ShownList {
  const { isHorizontal = false, following, ...given } = options
  const layout = useStableObject({ ...given, room })
  const [known, setView] = useState(() => initialView(layout))
  const view = known.layout === layout ? known : withLayout(known, layout, following())
  if (view !== known) setView(view)

  const { move } = view
  useLayoutEffect(() => {
    if (!move) return
    const side = isHorizontal ? 'left' : 'top'
    if (move.near) return glideTo(list.current!, side, move.to, move.near)
    list.current!.scrollTo({ [side]: move.to })
  }, [list, move, isHorizontal])

  useEffect(() => {
    const element = list.current!
    const look = () => {
      const start = isHorizontal ? element.scrollLeft : element.scrollTop
      flushSync(() => setView(now => scrolled(now, start))) // in this frame: later, there would be a gap
    }
    element.addEventListener('scroll', look, { passive: true })
    return () => element.removeEventListener('scroll', look)
  }, [list, isHorizontal])

  const isDone = isComplete(view)
  useEffect(() => {
    if (isDone) return
    let next: ReturnType<typeof setTimeout> | undefined
    const frame = requestAnimationFrame(() => {
      // visible items are painted first; while a key is held, waiting longer would cost a photograph
      if (heldKey.isRepeating) setView(withNextLine)
      else next = setTimeout(() => setView(withNextLine))
    })
    return () => {
      cancelAnimationFrame(frame)
      clearTimeout(next)
    }
  })

  return {
    drawn: itemsIn(layout, view.drawn),
    seen: itemsIn(layout, linesInSight(layout, view.start)),
    start: view.start,
    reveal: position => setView(now => scrolledToItem(now, position)),
  }
}

/** Returns the same object as long as all its values are the same. */
function useStableObject<Value extends object>(value: Value): Value {
  const [known, setKnown] = useState(value)
  const keys = Object.keys(value) as (keyof Value)[]
  if (keys.every(key => known[key] === value[key])) return known
  setKnown(value)
  return value
}
