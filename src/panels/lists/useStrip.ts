import { type RefObject, useEffect, useRef } from 'react'
import type { ListLayout } from '../../ui/lists/listView.ts'
import { useElementSize } from '../../ui/lists/useElementSize.ts'
import { useListView } from '../../ui/lists/useListView.ts'
import { imageUpdates } from '../../viewer/workflows/engineFindings.ts'
import { following } from './following.ts'

interface StripOptions extends Pick<ListLayout, 'items' | 'lines' | 'active' | 'aim'> {
  onBottom: boolean
}

/** Lays out a list of thumbnails beside or below the large picture. */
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

/**
 * A movement of at least this size comes from a mouse wheel and scrolls smoothly. Smaller ones come from a finger,
 * which the strip follows directly.
 */
const NOTCH = 50

/**
 * Lets a wheel or touchpad scroll a strip below the picture, whether it is moved sideways or up and down. The browser
 * would scroll it sideways, too, and each would disturb the other.
 */
function useWheelToHorizontalScroll(list: RefObject<HTMLElement | null>, isHorizontal: boolean): void {
  useEffect(() => {
    if (!isHorizontal) return
    const element = list.current!
    let aim: number | undefined // further wheel steps add up during smooth scrolling
    const turn = (event: WheelEvent) => {
      event.preventDefault()
      const { deltaX, deltaY } = event
      const delta = Math.abs(deltaX) > Math.abs(deltaY) ? deltaX : deltaY
      const isNotch = Math.abs(delta) >= NOTCH
      const end = element.scrollWidth - element.clientWidth
      aim = Math.min(end, Math.max(0, (aim ?? element.scrollLeft) + delta))
      element.scrollTo({ left: aim, behavior: isNotch ? 'smooth' : 'instant' })
    }
    const rest = () => {
      aim = undefined
    }
    element.addEventListener('wheel', turn)
    element.addEventListener('scrollend', rest)
    return () => {
      element.removeEventListener('wheel', turn)
      element.removeEventListener('scrollend', rest)
    }
  }, [list, isHorizontal])
}
