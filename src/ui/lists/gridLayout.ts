import type { Size } from '../../core/geometry.ts'

/** Around all cells of a grid, in pixels. */
export const gridPadding = 40

export interface GridLayout {
  columnCount: number
  columnWidth: number
  rowHeight: number
  /** The room of a picture in its cell. */
  picture: Size
}

/** In a cell, around its picture. */
const MARGIN = 8
/** Between two cells. */
const LINE = 1

/** As many cells side by side as come nearest to the wanted width. Compact ones have no room for stars. */
export function gridLayout(width: number, thumbnailWidth: number, isCompact = false): GridLayout {
  const room = width - 2 * gridPadding
  const columnCount = Math.max(1, Math.round(room / thumbnailWidth))
  const columnWidth = Math.max(1, Math.round(room / columnCount - 2))
  const pictureWidth = columnWidth - (isCompact ? 0 : 2 * MARGIN) - LINE
  const picture = { width: pictureWidth, height: pictureWidth / 1.5 }
  return { columnCount, columnWidth, rowHeight: gridRowHeight(columnWidth, isCompact), picture }
}

/** A picture of three by two with its margins, over the lines below it. */
function gridRowHeight(columnWidth: number, isCompact: boolean): number {
  const [margin, lines] = isCompact ? [0, 26] : [MARGIN, 35]
  return Math.ceil((columnWidth - 2 * margin) / 1.5) + lines + 2 * margin
}
