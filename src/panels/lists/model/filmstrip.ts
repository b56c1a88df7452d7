/** Picture sizes in the strip, in CSS pixels. */
export const filmstripThumbnailSizes = {
  small: { width: 99, height: 66 },
  medium: { width: 132, height: 88 },
  large: { width: 249, height: 166 },
} as const

export interface FilmstripLook {
  onBottom: boolean
  thumbnailSize?: keyof typeof filmstripThumbnailSizes
  assessmentDisplayMode: 'full' | 'minimal' | 'hidden'
  showFilenames: boolean
  showRatings: boolean
}

export function filmstripItemSize(look: FilmstripLook): { width: number; height: number } {
  const picture = filmstripThumbnailSizes[look.thumbnailSize ?? 'medium']
  const rankStrip = look.assessmentDisplayMode === 'hidden' ? 0 : 18
  const lines = (look.showFilenames ? 14 : 0) + (look.showRatings ? 14 : 0)
  return look.onBottom
    ? { width: picture.width + 14, height: picture.height + 13 + rankStrip + lines }
    : { width: picture.width + 14 + rankStrip, height: picture.height + 13 + lines }
}

/** Length of the item after the last image, which stands for the end of the set. */
export const finElementLength = 56
const SCENE_BORDER = 1
const GAP_AFTER_SCENE = 8

/**
 * Where each image stands along the strip: offsets[i] is the start of image i, the last entry the end of them all.
 * `sceneOf` gives a value that differs between neighbours of different scenes.
 */
export function filmstripOffsets(count: number, itemLength: number, sceneOf: (index: number) => unknown): Float64Array {
  const offsets = new Float64Array(count + 1)
  for (let index = 0, scene = count ? sceneOf(0) : undefined, isFirst = true; index < count; index++) {
    const next = index + 1 < count ? sceneOf(index + 1) : undefined
    const isLast = index + 1 === count || next !== scene
    offsets[index + 1] = offsets[index]! + itemLength + (isFirst ? SCENE_BORDER : 0) + (isLast ? GAP_AFTER_SCENE : 0)
    isFirst = isLast
    scene = next
  }
  return offsets
}

/** The index of the item that covers an offset. */
export function indexAtOffset(offsets: Float64Array, offset: number): number {
  let low = 0
  let high = offsets.length - 1
  while (low < high) {
    const middle = (low + high + 1) >> 1
    if (offsets[middle]! <= offset) low = middle
    else high = middle - 1
  }
  return low
}

/** The active image stands one and a half items from the start of the view; at the end the strip just stops. */
export function scrollTarget(offsets: Float64Array, index: number, itemLength: number, viewLength: number): number {
  const end = offsets[offsets.length - 1]! + finElementLength - viewLength
  return Math.max(0, Math.min(offsets[index]! - 1.5 * itemLength, end))
}
