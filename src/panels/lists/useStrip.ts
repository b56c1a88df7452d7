import { type RefObject, useEffect, useRef } from 'react'
import type { ListLayout } from '../../ui/lists/listView.ts'
import { useListView } from '../../ui/lists/useListView.ts'
import { useRoom } from '../../ui/lists/useRoom.ts'
import { imageUpdates } from '../../viewer/workflows/engineFindings.ts'
import { following } from './following.ts'

interface StripOptions extends Pick<ListLayout, 'items' | 'lines' | 'active' | 'aim'> {
  onBottom: boolean
}

/** A list beside the large picture, or below it. */
export function useStrip({ onBottom, ...layout }: StripOptions) {
  const list = useRef<HTMLDivElement>(null)
  const { width, height } = useRoom(list)
  const view = useListView(list, onBottom ? width : height, {
    ...layout,
    columns: 1,
    overscan: 5,
    isHorizontal: onBottom,
    following,
  })
  useWheelToHorizontalScroll(list, onBottom)
  // biome-ignore lint/correctness/useExhaustiveDependencies: what the engine finds waits while somebody scrolls
  useEffect(() => imageUpdates.markFastNavigation(250), [view.start])
  return { list, room: onBottom ? width : height, ...view }
}

/** A wheel turns up and down; a strip below the picture goes to the sides. */
function useWheelToHorizontalScroll(list: RefObject<HTMLElement | null>, isHorizontal: boolean): void {
  useEffect(() => {
    if (!isHorizontal) return
    const element = list.current!
    const turn = ({ deltaY }: WheelEvent) => element.scrollBy({ left: deltaY })
    element.addEventListener('wheel', turn, { passive: true })
    return () => element.removeEventListener('wheel', turn)
  }, [list, isHorizontal])
}
