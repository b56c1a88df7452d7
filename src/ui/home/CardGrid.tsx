import { defaultRangeExtractor, type Range, useVirtualizer } from '@tanstack/react-virtual'
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { useHomeScrollArea } from './HomeLayout.tsx'
import { homePagePadding } from './PageToolbar.tsx'

const MIN_WIDTH = 320
const GAP = 20

interface CardGridProps {
  /** Identifies the list's content. Its scroll position is kept while another list is shown. */
  name: string
  keys: readonly string[]
  card: (index: number) => ReactNode
  /** The height of each card, in pixels. */
  height: number
  label: string
  testId: string
  /** Called for a click beside the cards. */
  onClick?: () => void
}

/** The scroll position at which each list was left. */
const places = new Map<string, number>()

/** Places as many cards side by side as fit. Only visible cards are mounted: thousands would take seconds. */
export function CardGrid({ name, keys, card, height, label, testId, onClick }: CardGridProps) {
  const scrollArea = useHomeScrollArea()
  const list = useRef<HTMLDivElement>(null)
  const [{ width, top }, setPlace] = useState({ width: 0, top: 0 })
  useLayoutEffect(() => {
    const measure = () => setPlace({ width: list.current!.clientWidth, top: list.current!.offsetTop })
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(list.current!)
    return () => observer.disconnect()
  }, [])

  const columns = Math.max(1, Math.floor((width + GAP) / (MIN_WIDTH + GAP)))
  const { getTotalSize, getVirtualItems } = useVirtualizer({
    count: width ? Math.ceil(keys.length / columns) : 0,
    getScrollElement: () => scrollArea,
    estimateSize: () => height,
    gap: GAP,
    overscan: 2,
    scrollMargin: top,
    rangeExtractor: range => withFocusedRow(range, list.current),
  })

  const isLaidOut = width > 0
  useLayoutEffect(() => {
    if (!scrollArea || !isLaidOut) return
    scrollArea.scrollTop = places.get(name) ?? 0
    return () => void places.set(name, scrollArea.scrollTop)
  }, [scrollArea, isLaidOut, name])

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only the mouse can miss the cards
    // biome-ignore lint/a11y/useKeyWithClickEvents: see above
    <div onClick={onClick} className={`grow py-8 ${homePagePadding}`}>
      {/* biome-ignore lint/a11y/useSemanticElements: its items lie in rows */}
      <div
        ref={list}
        role="list"
        aria-label={label}
        data-testid={testId}
        className="relative"
        style={{ height: getTotalSize() }}
      >
        {getVirtualItems().map(({ index: row, start }) => (
          <div
            key={row}
            role="presentation"
            data-row={row}
            className="absolute inset-x-0 top-0 grid"
            style={{
              height,
              gap: GAP,
              gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
              transform: `translateY(${start - top}px)`,
            }}
          >
            {keys.slice(row * columns, (row + 1) * columns).map((key, column) => (
              <div key={key} role="presentation">
                {card(row * columns + column)}
              </div>
            ))}
          </div>
        ))}
      </div>
    </div>
  )
}

/** Returns the rows to mount, including the focused one, so that scrolling never loses the keyboard's place. */
export function withFocusedRow(range: Range, list: HTMLElement | null): number[] {
  const rows = defaultRangeExtractor(range)
  const focused = document.activeElement?.closest<HTMLElement>('[data-row]')
  const row = Number(focused?.dataset.row)
  if (!focused || !list?.contains(focused) || rows.includes(row) || row >= range.count) return rows
  return [...rows, row].sort((a, b) => a - b)
}
