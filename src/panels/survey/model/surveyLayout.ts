import type { Size } from '../../../core/geometry.ts'

export type SurveyViewType = 'images' | 'faces'

/** The maximum number of tiles. More would be too small to compare. */
export const mostTiles: Record<SurveyViewType, number> = { images: 12, faces: 6 }

/** The space around the picture of a tile, both sides together. */
export const TILE_FRAME = 34
/** The height of the area below the picture. */
export const TILE_FOOT = 20
export const PICTURE_ASPECT = 1.5

const widthFor = (height: number) => Math.round(PICTURE_ASPECT * (height - TILE_FRAME - TILE_FOOT)) + TILE_FRAME
const heightFor = (width: number) => Math.round((width - TILE_FRAME) / PICTURE_ASPECT) + TILE_FRAME + TILE_FOOT

interface SurveyLayout {
  columns: number
  tile: Size
}

/**
 * Returns the layout with the largest tiles. Whole photographs keep their shape, and faces prefer tiles that are
 * slightly taller than wide.
 */
export function surveyLayout(count: number, area: Size, viewType: SurveyViewType): SurveyLayout {
  const cellOf = (columns: number) => ({
    width: area.width / columns,
    height: area.height / Math.ceil(count / columns),
  })
  const qualityOf = (columns: number) => {
    const { width, height } = cellOf(columns)
    const share = (width * height) / (area.width * area.height)
    return viewType === 'images'
      ? share / Math.abs(PICTURE_ASPECT - width / height)
      : share / Math.abs(0.8 - width / height) ** 0.01
  }
  let columns = Math.min(1, count)
  for (let more = 2; more <= count; more++) if (qualityOf(more) > qualityOf(columns)) columns = more
  if (!columns) return { columns, tile: { width: 0, height: 0 } }
  const { width, height } = cellOf(columns)
  const tile = viewType === 'faces' ? { width, height } : fitted(width, height)
  return { columns, tile: { width: Math.floor(tile.width), height: Math.floor(tile.height) } }
}

const fitted = (width: number, height: number): Size => ({
  width: Math.min(width, widthFor(height)),
  height: Math.min(height, heightFor(width)),
})

interface Surveyed {
  /** The position of the active image, or -1 if it is not included. */
  active: number
  shown: number
  count: number
}

/**
 * Returns the first of the shown photographs if there are too many. The same ones stay visible as long as they include
 * the active one.
 */
export function firstShown(former: number, { active, shown, count }: Surveyed): number {
  const first = active < 0 ? former : Math.max(active - shown + 1, Math.min(active, former))
  return Math.min(first, count - shown)
}

/** Returns the photograph that an arrow key leads to, or null. `at` is -1 if the active one is not included. */
export function surveyStep(key: string, at: number, shown: number, columns: number): number | null {
  if (!key.startsWith('Arrow') || !shown) return null
  if (at < 0) return 0
  const row = Math.floor(at / columns)
  if (key === 'ArrowLeft') return at > 0 ? at - 1 : null
  if (key === 'ArrowRight') return at < shown - 1 ? at + 1 : null
  if (key === 'ArrowUp') return row > 0 ? Math.max(at - columns, 0) : null
  return row < Math.ceil(shown / columns) - 1 ? Math.min(at + columns, shown - 1) : null
}
