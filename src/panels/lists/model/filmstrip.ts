import type { ThumbnailDisplay } from '../../../preferences/model/preferences.ts'
import { groupedLines, type Lines } from '../../../ui/lists/lines.ts'

/** The sizes of the thumbnails, in CSS pixels. */
export const filmstripThumbnailSizes = {
  small: { width: 99, height: 66 },
  medium: { width: 132, height: 88 },
  large: { width: 249, height: 166 },
} as const

export interface FilmstripLook extends ThumbnailDisplay {
  onBottom: boolean
}

export function filmstripItemSize(look: FilmstripLook): { width: number; height: number } {
  const picture = filmstripThumbnailSizes[look.thumbnailSize]
  const rankStrip = look.assessmentDisplayMode === 'hidden' ? 0 : 18
  const lines = (look.showFilenamesOnThumbnails ? 14 : 0) + (look.showRatingsOnThumbnails ? 14 : 0)
  return look.onBottom
    ? { width: picture.width + 14, height: picture.height + 13 + rankStrip + lines }
    : { width: picture.width + 14 + rankStrip, height: picture.height + 13 + lines }
}

/** The length of the button after the last photograph. */
export const finElementLength = 56
const SCENE_BORDER = 1
const GAP_AFTER_SCENE = 8

/** The position of a photograph in its scene. Neighbours without a scene belong together. */
interface PlaceInScene {
  isFirst: boolean
  isLast: boolean
}
export function placeInScene(index: number, count: number, sceneOf: (index: number) => unknown): PlaceInScene {
  return {
    isFirst: index === 0 || sceneOf(index - 1) !== sceneOf(index),
    isLast: index === count - 1 || sceneOf(index + 1) !== sceneOf(index),
  }
}

/** Returns the position of each photograph along the strip, and of the button after them. */
export function filmstripLines(count: number, itemLength: number, sceneOf: (index: number) => unknown): Lines {
  const firsts: number[] = []
  for (let index = 0, former: unknown; index < count; index++) {
    const scene = sceneOf(index)
    if (!index || scene !== former) firsts.push(index)
    former = scene
  }
  return groupedLines(count, itemLength, firsts, { border: SCENE_BORDER, gap: GAP_AFTER_SCENE, end: finElementLength })
}
