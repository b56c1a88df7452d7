import type { Size } from '../../core/geometry.ts'

/** The space around all cells of a grid, in pixels. */
export const gridPadding = 40

export interface GridLayout {
  columnCount: number
  columnWidth: number
  rowHeight: number
  /** The space for a cell's picture. */
  picture: Size
}

/** The space around the picture in its cell. */
const MARGIN = 8
/** The width of the line between two cells. */
const LINE = 1

/** Divides the width into cells as close as possible to the wanted width. Compact cells have no space for stars. */
export function gridLayout(width: number, thumbnailWidth: number, isCompact = false): GridLayout {
  const room = width - 2 * gridPadding
  const columnCount = Math.max(1, Math.round(room / thumbnailWidth))
  const columnWidth = Math.max(1, Math.round(room / columnCount - 2))
  const pictureWidth = columnWidth - (isCompact ? 0 : 2 * MARGIN) - LINE
  const picture = { width: pictureWidth, height: pictureWidth / 1.5 }
  return { columnCount, columnWidth, rowHeight: gridRowHeight(columnWidth, isCompact), picture }
}

/** Returns the height of a row: a picture of three by two with its margins, and the lines of text below it. */
function gridRowHeight(columnWidth: number, isCompact: boolean): number {
  const [margin, lines] = isCompact ? [0, 26] : [MARGIN, 35]
  return Math.ceil((columnWidth - 2 * margin) / 1.5) + lines + 2 * margin
}
