import { type ReactNode, type Ref, useImperativeHandle, useLayoutEffect, useMemo, useRef } from 'react'
import type { Size } from '../../core/geometry.ts'
import { type GridLayout, gridLayout, gridPadding } from './gridLayout.ts'
import { evenLines, type Span } from './lines.ts'
import type { Following, ListItems } from './listView.ts'
import { useElementSize } from './useElementSize.ts'
import { useListView } from './useListView.ts'

export interface CellPlace {
  /** The same object as long as the cell keeps its place. */
  style: { left: number; top: number; width: number; height: number }
  isFirstRow: boolean
  isFirstColumn: boolean
  isLastColumn: boolean
  /** The space for the cell's picture: one object for all cells. */
  picture: Size
}
export interface GridHandle {
  reveal(position: number): void
  isInSight(position: number): boolean
}

interface VirtualImageGridProps {
  items: ListItems
  activeImageIndex: number | null
  thumbnailWidth: number
  isCompact?: boolean
  label: string
  /** The id of the cell that the keyboard is at, for screen readers. */
  activeCellId?: string
  following: () => Following
  renderCell: (position: number, place: CellPlace) => ReactNode
  /** Draws something over the cells that scrolls with them. */
  renderOver?: (drawn: Span, placeOf: (position: number) => CellPlace) => ReactNode
  /** Called with the layout of the cells whenever it changes. */
  onLayout?: (layout: GridLayout) => void
  /** Called with the visible items whenever the grid has been scrolled. */
  onSight?: (seen: Span) => void
  ref?: Ref<GridHandle>
}

/**
 * Shows pictures in rows of equal size, as many side by side as fit. It fills its container, and mounts only what is
 * visible.
 */
export function VirtualImageGrid(props: VirtualImageGridProps) {
  const {
    items,
    activeImageIndex,
    thumbnailWidth,
    isCompact,
    label,
    activeCellId,
    following,
    renderCell,
    renderOver,
    onLayout,
    onSight,
    ref,
  } = props
  const grid = useRef<HTMLDivElement>(null)
  const { width, height } = useElementSize(grid)
  const layout = useMemo(() => gridLayout(width, thumbnailWidth, isCompact), [width, thumbnailWidth, isCompact])
  const { columnCount, rowHeight } = layout
  const rowCount = Math.ceil(items.length / columnCount)
  const lines = useMemo(
    () => evenLines(rowCount, rowHeight, { first: rowHeight + 1, padding: gridPadding }),
    [rowCount, rowHeight],
  )
  const { drawn, seen, reveal } = useListView(grid, width && height, {
    ...{ items, lines, columns: columnCount, active: activeImageIndex },
    ...{ aim: 'middle', overscan: 1, following },
  })
  const placeOf = useMemo(() => cellPlaces(layout), [layout])
  useImperativeHandle(ref, () => ({
    reveal,
    isInSight: position => position >= seen.first && position < seen.last,
  }))
  useLayoutEffect(() => onLayout?.(layout), [onLayout, layout])
  useLayoutEffect(() => onSight?.({ first: seen.first, last: seen.last }), [onSight, seen.first, seen.last])

  return (
    <div
      ref={grid}
      role="listbox"
      aria-label={label}
      aria-multiselectable
      aria-activedescendant={activeCellId}
      tabIndex={0} // so that screen readers leave the keys to the photographs
      className="show-scrollbar-on-hover absolute inset-0 overflow-y-auto overflow-x-hidden outline-none"
    >
      <div className="relative isolate" style={{ height: lines.total }}>
        {Array.from({ length: drawn.last - drawn.first }, (_, at) =>
          renderCell(drawn.first + at, placeOf(drawn.first + at)),
        )}
        {renderOver?.(drawn, placeOf)}
      </div>
    </div>
  )
}

/**
 * Returns where each cell lies. The line between two cells belongs to the left or upper one, so the first column and
 * row have one line more.
 */
function cellPlaces({ columnCount, columnWidth, rowHeight, picture }: GridLayout): (position: number) => CellPlace {
  const places: CellPlace[] = []
  const make = (position: number): CellPlace => {
    const [column, row] = [position % columnCount, Math.floor(position / columnCount)]
    const [isFirstColumn, isFirstRow] = [column === 0, row === 0]
    const style = {
      left: gridPadding + column * columnWidth + (isFirstColumn ? 0 : 1),
      top: gridPadding + row * rowHeight + (isFirstRow ? 0 : 1),
      width: columnWidth + (isFirstColumn ? 1 : 0),
      height: rowHeight + (isFirstRow ? 1 : 0),
    }
    return { style, isFirstRow, isFirstColumn, isLastColumn: column === columnCount - 1, picture }
  }
  return position => (places[position] ??= make(position))
}
