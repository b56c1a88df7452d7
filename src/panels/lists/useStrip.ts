import { type RefObject, useEffect, useRef } from 'react'
import type { ListLayout } from '../../ui/lists/listView.ts'
import { useElementSize } from '../../ui/lists/useElementSize.ts'
import { useListView } from '../../ui/lists/useListView.ts'
import { imageUpdates } from '../../viewer/workflows/engineFindings.ts'
import { following } from './following.ts'

interface StripOptions extends Pick<ListLayout, 'items' | 'lines' | 'active' | 'aim'> {
  onBottom: boolean
}

/** A list beside the large picture, or below it. */
export function useStrip({ onBottom, ...layout }: StripOptions) {
  const list = useRef<HTMLDivElement>(null)
  const { width, height } = useElementSize(list)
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

/** From here on a turn is a notch of a wheel, which glides; less comes from a finger, which the strip follows. */
const NOTCH = 50

/** A wheel turns up and down; a strip below the picture goes to the sides. */
function useWheelToHorizontalScroll(list: RefObject<HTMLElement | null>, isHorizontal: boolean): void {
  useEffect(() => {
    if (!isHorizontal) return
    const element = list.current!
    let aim: number | undefined // notches add up while it glides
    const turn = ({ deltaY }: WheelEvent) => {
      const isNotch = Math.abs(deltaY) >= NOTCH
      const end = element.scrollWidth - element.clientWidth
      aim = Math.min(end, Math.max(0, (aim ?? element.scrollLeft) + deltaY))
      element.scrollTo({ left: aim, behavior: isNotch ? 'smooth' : 'instant' })
    }
    const rest = () => {
      aim = undefined
    }
    element.addEventListener('wheel', turn, { passive: true })
    element.addEventListener('scrollend', rest)
    return () => {
      element.removeEventListener('wheel', turn)
      element.removeEventListener('scrollend', rest)
    }
  }, [list, isHorizontal])
}
