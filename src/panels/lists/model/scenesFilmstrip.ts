import { evenLines, type Lines } from '../../../ui/lists/lines.ts'
import { finElementLength } from './filmstrip.ts'

/** Lengths along the strip, in pixels: of a scene, and of an image in the active scene. */
export const scenesStripLengths = {
  bottom: { scene: 140, image: 98 },
  left: { scene: 96, image: 56 },
} as const
/** Widths across the strip: the column of scenes, the images beside it, and the scroll bar. */
export const scenesStripWidths = {
  bottom: { scenes: 98, images: 66, scrollBar: 10 },
  left: { scenes: 140, images: 108, scrollBar: 10 },
} as const
export type StripSide = keyof typeof scenesStripLengths

export const widthOfScenesStrip = (side: StripSide): number => {
  const { scenes, images, scrollBar } = scenesStripWidths[side]
  return scenes + images + scrollBar
}

/** Returns the positions of the scenes, and of the button after them. */
export function sceneLines(count: number, side: StripSide): Lines {
  const { scene } = scenesStripLengths[side]
  if (!count) return evenLines(1, finElementLength)
  return evenLines(count + 1, scene, { first: scene - 1, last: finElementLength })
}

interface SceneImages {
  side: StripSide
  scene: number
  count: number
  /** The index of the active image in the scene. */
  active: number
  /** The length of the whole strip, and of its visible part. */
  total: number
  room: number
}

/**
 * Returns where the images of a scene begin, so that the active one is next to the middle of its scene. If images would
 * be out of reach beyond the ends of the strip, they are moved in as far as the active one stays visible.
 */
export function startOfSceneImages({ side, scene, count, active, total, room }: SceneImages): number {
  const { scene: sceneLength, image } = scenesStripLengths[side]
  const toActive = (active + 0.5) * image
  const beside = (scene + 0.5) * sceneLength - toActive
  const first = Math.min(0, room / 2 - toActive)
  const last = Math.max(total - count * image, total - room / 2 - toActive)
  return Math.max(first, Math.min(beside, last))
}
