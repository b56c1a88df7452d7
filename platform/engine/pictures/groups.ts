import { findDuplicates } from './group/duplicates.ts'
import { DUPLICATE_LIMITS, type DuplicateLimits } from './group/gates.ts'
import { groupFaces } from './group/people.ts'
import { rankScene } from './group/ranking.ts'
import { splitScenes } from './group/scenes.ts'
import type { Found } from './group/types.ts'
import type { Groups, ImageToGroup, Person } from './types.ts'

export { DUPLICATE_LIMITS, type DuplicateLimits, NO_LIMIT } from './group/gates.ts'
export { findHighlights } from './group/highlights.ts'
export { focusScore } from './group/ranking.ts'

/** Scenes, ranking, verdicts, near-duplicates and people of a project. Known people keep their id and name. */
export function groupImages(images: ImageToGroup[], knownPeople: Person[], tuning: Tuning = {}): Groups {
  const timed = inOrderOfCapture(images.filter(isFound))
  const scenes = splitScenes(timed)
  const verdicts: Groups['scenes'] = new Map()
  scenes.forEach((scene, index) => {
    for (const [id, verdict] of rankScene(scene, tuning.closedEyesPenalty)) {
      verdicts.set(id, { scene: String(index + 1), ...verdict })
    }
  })
  return {
    scenes: verdicts,
    duplicates: findDuplicates(timed, verdicts, tuning.duplicates ?? DUPLICATE_LIMITS),
    people: groupFaces(scenes, knownPeople),
  }
}

export const isFound = (image: ImageToGroup): image is Found => image.findings !== undefined

export interface Tuning {
  /** What closed eyes of everybody in the picture take from its score. */
  closedEyesPenalty?: number
  duplicates?: DuplicateLimits
}

/** Images without a time stay behind the one they were passed after. */
export function inOrderOfCapture(images: Found[]): Found[] {
  let time = Number.NEGATIVE_INFINITY
  const timed = images.map((image, index) => {
    time = image.capturedAt ?? time
    return { image, index, time }
  })
  return timed.sort((a, b) => (a.time === b.time ? a.index - b.index : a.time - b.time)).map(({ image }) => image)
}
