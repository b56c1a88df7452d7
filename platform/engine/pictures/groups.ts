import { camerasOf } from './group/cameras.ts'
import { findDuplicates } from './group/duplicates.ts'
import { DUPLICATE_LIMITS, type DuplicateLimits } from './group/gates.ts'
import { groupFaces } from './group/people.ts'
import { rankScene } from './group/ranking.ts'
import { SceneNames } from './group/sceneNames.ts'
import { splitScenes } from './group/scenes.ts'
import type { Found } from './group/types.ts'
import type { Groups, ImageToGroup, Person } from './types.ts'

export { DUPLICATE_LIMITS, type DuplicateLimits } from './group/gates.ts'
export { findHighlights } from './group/highlights.ts'
export { focusScore, rankScene } from './group/ranking.ts'
export { SceneFinder } from './group/sceneFinder.ts'
export { SceneNames } from './group/sceneNames.ts'
export { findBeginnings, splitScenes } from './group/scenes.ts'

/**
 * Finds the scenes of a project, ranks their photographs, and finds near-duplicates and people. Known people keep their
 * id and name.
 */
export function groupImages(images: ImageToGroup[], knownPeople: Person[], tuning: Tuning = {}): Groups {
  const timed = inOrderOfCapture(images).filter(isFound)
  const scenes = splitScenes(timed)
  const names = new SceneNames(images)
  const verdicts: Groups['scenes'] = new Map()
  for (const images of scenes) {
    const scene = names.nameFor(images.map(({ id }) => id))
    for (const [id, verdict] of rankScene(images, tuning.closedEyesPenalty)) verdicts.set(id, { scene, ...verdict })
  }
  return {
    scenes: verdicts,
    duplicates: findDuplicates(timed, verdicts, tuning.duplicates ?? DUPLICATE_LIMITS),
    people: groupFaces(scenes, knownPeople),
  }
}

export const isFound = <Image extends ImageToGroup>(image: Image): image is Image & Found =>
  image.findings !== undefined

export interface Tuning {
  /** How much a photograph's score loses if everybody in it has closed eyes. */
  closedEyesPenalty?: number
  duplicates?: DuplicateLimits
}

/**
 * Sorts images by capture time, one camera after the other. One without a time stays behind the one that it was passed
 * after.
 */
export function inOrderOfCapture<Image extends Pick<ImageToGroup, 'capturedAt' | 'model' | 'serial'>>(
  images: Image[],
): (Image & { camera: string })[] {
  let time = Number.NEGATIVE_INFINITY
  const timed = images.map((image, index) => {
    time = image.capturedAt ?? time
    return { image, index, time }
  })
  const sorted = timed
    .sort((a, b) => (a.time === b.time ? a.index - b.index : a.time - b.time))
    .map(({ image }) => image)
  const cameras = camerasOf(sorted)
  const byCamera = Map.groupBy(
    sorted.map((image, at) => ({ ...image, camera: cameras[at]! })),
    ({ camera }) => camera,
  )
  return [...byCamera.values()].flat()
}
