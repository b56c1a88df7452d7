/*
 * Shows an arrow button on each side of a toolbar row where more content is hidden. Scrolling and
 * size changes run the same measurement, which keeps one flag per side. A click on an arrow
 * scrolls towards a computed position, and the scroll events from that movement bring the flags up
 * to date again.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import { cn } from '../../ui/cn.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'

/**
 * Both in pixels: the distance of one click, and the remainder that is too small to leave for
 * another click.
 */
const STEP = 200
const NEAR_END = 100

interface ToolbarScrollAreaProps {
  /** Sticks to the edge while the row is scrolled to its start. */
  start: ReactNode
  children: ReactNode
}

/** A row that scrolls horizontally if it is too narrow. */
export function ToolbarScrollArea({ start, children }: ToolbarScrollAreaProps) {
  // `view` is the visible window, `row` the content at its full width.
  const view = useRef<HTMLDivElement>(null)
  const row = useRef<HTMLDivElement>(null)
  const [can, setCan] = useState({ left: false, right: false })

  const measure = useCallback(() => {
    const { scrollLeft, clientWidth, scrollWidth } = view.current!
    const left = scrollLeft > 0
    // Five pixels of slack, as scroll positions can be fractional and stop just short of the end.
    // With 1000 of content in a view of 600, the arrow disappears at 395.
    const right = scrollLeft < scrollWidth - clientWidth - 5
    // Returning the former object lets React skip the render, which matters as this runs on each
    // scroll event.
    setCan(former => (former.left === left && former.right === right ? former : { left, right }))
  }, [])
  // The view changes with the window and the row with its children, so both are observed.
  // Observing also triggers a first call, which sets the initial flags.
  useEffect(() => {
    const sizes = new ResizeObserver(measure)
    sizes.observe(view.current!)
    sizes.observe(row.current!)
    return () => sizes.disconnect()
  }, [measure])

  function scroll(way: 1 | -1) {
    const { scrollLeft, clientWidth, scrollWidth } = view.current!
    const last = scrollWidth - clientWidth
    const wanted = scrollLeft + way * STEP
    // Snaps to the end if less than NEAR_END would remain. With `last` at 400, a step right from
    // 150 wants 350 and goes to 400; a step left from 250 wants 50 and goes to 0.
    const left = way < 0 ? (wanted < NEAR_END ? 0 : wanted) : wanted > last - NEAR_END ? last : wanted
    view.current!.scrollTo({ left, behavior: 'smooth' })
  }
  return (
    <div className="relative flex min-w-0">
      {!can.left && start}
      {can.left && <ScrollButton direction="left" onClick={() => scroll(-1)} />}
      <div ref={view} onScroll={measure} className="min-w-0 overflow-x-auto [scrollbar-width:none]">
        <div ref={row} className="flex w-max items-center gap-2 p-1">
          {children}
        </div>
      </div>
      {can.right && <ScrollButton direction="right" onClick={() => scroll(1)} />}
    </div>
  )
}

function ScrollButton({ direction, onClick }: { direction: 'left' | 'right'; onClick: () => void }) {
  const { t } = useTranslation()
  const Chevron = direction === 'left' ? ChevronLeft : ChevronRight
  return (
    <button
      type="button"
      aria-label={t({ id: 'toolbar.scrollButton.ariaLabel', values: { direction } })}
      onClick={onClick}
      className={cn(
        'absolute inset-y-0 z-2 flex w-6 items-center justify-center border-cinderBlock bg-caspar shadow-tooltip dark:border-kahu dark:bg-tui',
        direction === 'left' ? 'left-0 border-l' : 'right-0 border-r',
      )}
    >
      <Chevron size={14} aria-hidden />
    </button>
  )
}
