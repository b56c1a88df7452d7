import { evenLines, type Lines } from '../../../ui/lists/lines.ts'
import { finElementLength } from './filmstrip.ts'

/** Along the strip, in pixels: what a scene takes, and an image of the one that is looked at. */
export const scenesStripLengths = {
  bottom: { scene: 140, image: 98 },
  left: { scene: 96, image: 56 },
} as const
/** Across it: the column of scenes, the images beside it, and the scroll bar. */
export const scenesStripWidths = {
  bottom: { scenes: 98, images: 66, scrollBar: 10 },
  left: { scenes: 140, images: 108, scrollBar: 10 },
} as const
export type StripSide = keyof typeof scenesStripLengths

export const widthOfScenesStrip = (side: StripSide): number => {
  const { scenes, images, scrollBar } = scenesStripWidths[side]
  return scenes + images + scrollBar
}

/** The scenes one after another, then what stands for the end of all. */
export function sceneLines(count: number, side: StripSide): Lines {
  const { scene } = scenesStripLengths[side]
  if (!count) return evenLines(1, finElementLength)
  return evenLines(count + 1, scene, { first: scene - 1, last: finElementLength })
}

interface SceneImages {
  side: StripSide
  scene: number
  count: number
  /** Which of them is active. */
  active: number
  /** How long the whole strip is, and how much of it can be seen. */
  total: number
  room: number
}

/**
 * Where the images of a scene begin: the active one stands beside the middle of its scene. Those that would lie before the
 * start of the strip or after its end, out of reach, move in as far as the active one stays in sight.
 */
export function startOfSceneImages({ side, scene, count, active, total, room }: SceneImages): number {
  const { scene: sceneLength, image } = scenesStripLengths[side]
  const toActive = (active + 0.5) * image
  const beside = (scene + 0.5) * sceneLength - toActive
  const first = Math.min(0, room / 2 - toActive)
  const last = Math.max(total - count * image, total - room / 2 - toActive)
  return Math.max(first, Math.min(beside, last))
}
