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

/** Where the images of a scene begin, so that the active one stands beside the middle of its scene. */
export function startOfSceneImages(side: StripSide, scene: number, active: number): number {
  const lengths = scenesStripLengths[side]
  return (scene + 0.5) * lengths.scene - (active + 0.5) * lengths.image
}
