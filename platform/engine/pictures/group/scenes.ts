import { differentBits } from '../find/hash.ts'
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

function startsScene(previous: Found, image: Found): boolean {
  const another = differentBits(previous.findings.hash, image.findings.hash) > ANOTHER_PICTURE
  if (previous.capturedAt === undefined || image.capturedAt === undefined) return another
  const pause = image.capturedAt - previous.capturedAt
  return pause > LONG_PAUSE || (pause > SHORT_PAUSE && another)
}
