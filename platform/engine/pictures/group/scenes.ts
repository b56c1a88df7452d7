import { differentBits } from '../find/hash.ts'
import type { ImageToGroup, PictureFindings } from '../types.ts'
import { sharedFaces } from './likeness.ts'

const LONG_PAUSE = 30_000
/** After a short pause a new scene begins only when the picture is another one, or shows other people. */
const SHORT_PAUSE = 8_000
const ANOTHER_PICTURE = 24
const OTHER_PEOPLE = 0.5

/** Parts images in order of capture into scenes. */
export function splitScenes<Image extends Taken>(images: Image[]): Image[][] {
  const scenes: Image[][] = []
  for (const image of images) {
    const scene = scenes.at(-1)
    if (scene && !startsScene(scene.at(-1)!, image)) scene.push(image)
    else scenes.push([image])
  }
  return scenes
}

/** What tells where a scene begins. */
export interface Taken extends Pick<ImageToGroup, 'capturedAt'> {
  findings?: Pick<PictureFindings, 'hash' | 'faces'>
}

/** Undefined where their pictures decide and have not been looked at yet. */
export function startsScene(previous: Taken, image: Taken): boolean | undefined {
  const pause = (image.capturedAt ?? Number.NaN) - (previous.capturedAt ?? Number.NaN)
  if (pause > LONG_PAUSE) return true
  if (pause <= SHORT_PAUSE) return false
  const [before, now] = [previous.findings, image.findings]
  if (!before || !now) return undefined
  if (differentBits(before.hash, now.hash) > ANOTHER_PICTURE) return true
  // All may have turned away.
  return (sharedFaces(before.faces, now.faces) ?? 1) < OTHER_PEOPLE
}
