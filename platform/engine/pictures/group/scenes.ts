import { differentBits } from '../find/hash.ts'
import type { ImageToGroup } from '../types.ts'
import type { Found } from './types.ts'

const LONG_PAUSE = 30_000
/** After a short pause a new scene begins only when the picture is another one. */
const SHORT_PAUSE = 8_000
const ANOTHER_PICTURE = 24

/** Parts images in order of capture into scenes. */
export function splitScenes(images: Found[]): Found[][] {
  const scenes: Found[][] = []
  for (const image of images) {
    const scene = scenes.at(-1)
    if (scene && !startsScene(scene.at(-1)!, image)) scene.push(image)
    else scenes.push([image])
  }
  return scenes
}

/** What tells where a scene begins. */
export interface Taken extends Pick<ImageToGroup, 'capturedAt'> {
  findings?: { hash: string }
}

/** Undefined where their pictures decide and have not been looked at yet. */
export function startsScene(previous: Taken, image: Taken): boolean | undefined {
  const pause = (image.capturedAt ?? Number.NaN) - (previous.capturedAt ?? Number.NaN)
  if (pause > LONG_PAUSE) return true
  if (pause <= SHORT_PAUSE) return false
  if (!previous.findings || !image.findings) return undefined
  return differentBits(previous.findings.hash, image.findings.hash) > ANOTHER_PICTURE
}
