import { useVirtualizer } from '@tanstack/react-virtual'
import { type KeyboardEvent, useCallback, useEffect, useRef, useState } from 'react'
import { useCurrentStyleIds } from '../../../../styles/routeStyle.ts'
import { withFocusedRow } from '../../../../ui/home/CardGrid.tsx'
import { useElementSize } from '../../../../ui/lists/useElementSize.ts'
import { toast } from '../../../../ui/toasts/toast.ts'
import { useDelayedTrue } from '../../../../ui/useDelayedTrue.ts'
import { type BuilderCatalogItem, type ItemView, isSelected, withItemToggled } from '../../../model/selections.ts'
import { useBuilderForm } from '../form.ts'
import type { BuilderActivity } from '../tabMemory.ts'
import { CatalogItemTile } from './CatalogItemTile.tsx'
import { trackItemToggled } from './itemEvents.ts'

const LEAST_WIDTH = 300
const ROW_HEIGHT = 271
const GAP = 12
const SCROLLBAR = 10
/** Tiles outside the first screen are drawn only after this time. */
const FIRST_SCREEN_MS = 2500
const OVERSCAN_TILES = 12

interface ItemGridProps {
  items: readonly BuilderCatalogItem[]
  view: ItemView
  activity: BuilderActivity
  sortDirection: string
  label: string
}

/** Fits as many tiles in a row as there is room for, and draws only those in sight. */
export function ItemGrid({ items, view, activity, sortDirection, label }: ItemGridProps) {
  const grid = useRef<HTMLDivElement>(null)
  const { width } = useElementSize(grid)
  const padding = window.innerWidth > 1440 ? 32 : 24
  const columns = Math.max(1, Math.floor((width - 2 * padding - SCROLLBAR + GAP) / LEAST_WIDTH))
  const pathLength = Math.round((width - 2 * padding) / columns / 10)
  const isFirstScreenThere = useDelayedTrue(FIRST_SCREEN_MS)
  const { getVirtualItems, getTotalSize, scrollToIndex, range } = useVirtualizer({
    count: width ? Math.ceil(items.length / columns) : 0,
    getScrollElement: () => grid.current,
    estimateSize: () => ROW_HEIGHT,
    paddingStart: padding,
    paddingEnd: padding - GAP,
    overscan: isFirstScreenThere ? Math.ceil(OVERSCAN_TILES / columns) : 0,
    rangeExtractor: range => withFocusedRow(range, grid.current),
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new order starts at the top
  useEffect(() => void grid.current!.scrollTo(0, 0), [sortDirection])

  const { values, setSelections } = useBuilderForm()
  const toggle = useToggle(view, activity, values.selections, setSelections)

  // The Tab key stops at one tile only, then leaves the grid, which may hold hundreds.
  const [focused, setFocused] = useState(0)
  const rows = getVirtualItems()
  const isFocusedThere = !!items[focused] && rows.some(({ index }) => index === Math.floor(focused / columns))
  const tabStop = isFocusedThere ? focused : (range?.startIndex ?? 0) * columns

  /** Moves the focus from tile to tile with the arrow keys. */
  const move = (event: KeyboardEvent) => {
    const step = { ArrowRight: 1, ArrowLeft: -1, ArrowDown: columns, ArrowUp: -columns }[event.key]
    const from = Number((event.target as HTMLElement).dataset.position)
    const to = from + (step ?? 0)
    if (!step || Number.isNaN(from) || !items[to]) return
    event.preventDefault()
    scrollToIndex(Math.floor(to / columns))
    const focusTile = () => {
      const tile = grid.current?.querySelector<HTMLElement>(`[data-position="${to}"]`)
      tile?.focus({ preventScroll: true })
      return !!tile
    }
    // The focus moves at once, so that a quick next key reaches the new tile. Rows out of sight have to be drawn first.
    if (!focusTile()) requestAnimationFrame(focusTile)
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: its items are arranged in rows
    <div
      ref={grid}
      role="group"
      aria-label={label}
      data-testid="builder-items"
      onKeyDown={move}
      onFocus={({ target }) => setFocused(Number(target.dataset.position ?? focused))}
      // With an opaque background, the grid scrolls without being painted again.
      className="absolute inset-0 overflow-y-auto overflow-x-hidden bg-caspar dark:bg-tui"
    >
      <div className="relative" style={{ height: getTotalSize() }}>
        {rows.map(({ index: row, start }) => (
          <div
            key={row}
            data-row={row}
            className="absolute top-0 grid"
            style={{
              height: ROW_HEIGHT - GAP,
              left: padding,
              width: width - 2 * padding - SCROLLBAR,
              gap: GAP,
              gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
              transform: `translateY(${start}px)`,
            }}
          >
            {items.slice(row * columns, (row + 1) * columns).map((item, column) => (
              <CatalogItemTile
                key={`${item.catalogPath}\n${item.id}`}
                position={row * columns + column}
                isTabStop={row * columns + column === tabStop}
                item={item}
                isSelected={isSelected(values.selections, view, item)}
                filters={values.filters}
                pathLength={pathLength}
                onToggle={toggle}
              />
            ))}
          </div>
        ))}
      </div>
    </div>
  )
}

type Form = ReturnType<typeof useBuilderForm>

/** Returns the same function at every render, so that only a changed tile is drawn again. */
function useToggle(
  view: ItemView,
  mode: BuilderActivity,
  selections: Form['values']['selections'],
  setSelections: Form['setSelections'],
) {
  const [style_id, style_creation_id] = useCurrentStyleIds()
  const latest = useRef<(item: BuilderCatalogItem) => void>(() => {})
  useEffect(() => {
    latest.current = item => {
      if (item.filteredImageCount <= 0) return
      const kind = view === 'folders' ? 'folder' : 'collection'
      if (!withItemToggled(selections, view, item))
        return toast.error({ messageId: `profiles.new.builder.selectionPanel.cannotDeselect.${kind}` })
      setSelections(now => withItemToggled(now, view, item) ?? now)
      trackItemToggled(item, !isSelected(selections, view, item), { style_id, style_creation_id, mode })
    }
  })
  return useCallback((item: BuilderCatalogItem) => latest.current(item), [])
}
