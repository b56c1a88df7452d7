/** Around all cells of a grid, in pixels. */
export const gridPadding = 40

export interface GridLayout {
  columnCount: number
  columnWidth: number
  rowHeight: number
}

/** As many cells side by side as come nearest to the wanted width. Compact ones have no room for stars. */
export function gridLayout(width: number, thumbnailWidth: number, isCompact = false): GridLayout {
  const room = width - 2 * gridPadding
  const columnCount = Math.max(1, Math.round(room / thumbnailWidth))
  const columnWidth = Math.max(1, Math.round(room / columnCount - 2))
  return { columnCount, columnWidth, rowHeight: gridRowHeight(columnWidth, isCompact) }
}

/** A picture of three by two with its margins, over the lines below it. */
function gridRowHeight(columnWidth: number, isCompact: boolean): number {
  const [margin, lines] = isCompact ? [0, 26] : [8, 35]
  return Math.ceil((columnWidth - 2 * margin) / 1.5) + lines + 2 * margin
}
