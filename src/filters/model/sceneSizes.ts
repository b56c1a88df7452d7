import type { Stacks } from '../../assessments/model/stacks.ts'
import type { Groups } from '../../core/columns.ts'

export interface SceneMetadata {
  /** The number of images that the scene shows without filters. */
  totalSize: number
  /** The number of images that pass the filters. */
  filteredSize: number
  anyImageAssessmentWarnings: boolean
}

/**
 * Limits a rank to the size of its scene. The engine ranks every photograph, but the size counts a stack once, and
 * leaves out deleted photographs.
 */
export const rankWithin = (rank: number | undefined, size: number) =>
  rank === undefined ? undefined : Math.min(rank, size - 1)

export interface SceneSizes {
  get(sceneId: string): SceneMetadata | undefined
}

/**
 * Counts the images of each scene. A hidden member of a stack counts only if the primary fails the filters: then one
 * member represents the stack. `warned` marks images that the engine advises against.
 */
export function sizesOfScenes(
  scenes: Groups,
  stacks: Stacks | null,
  passing: Uint8Array | null,
  warned: Uint8Array,
): SceneSizes {
  const total = new Uint32Array(scenes.names.length)
  const filtered = new Uint32Array(scenes.names.length)
  const warnings = new Uint8Array(scenes.names.length)
  const counted = new Uint8Array(stacks?.count ?? 0)
  const passes = (place: number) => !passing || passing[place] === 1
  if (stacks && passing)
    for (let place = 0; place < passing.length; place++)
      if (stacks.of[place]! >= 0 && stacks.isPrimary[place] && passes(place)) counted[stacks.of[place]!] = 1
  for (let place = 0; place < scenes.of.length; place++) {
    const scene = scenes.of[place]!
    const stack = stacks ? stacks.of[place]! : -1
    if (scene < 0) continue
    if (stack < 0 || stacks!.isPrimary[place]) {
      total[scene]!++
      if (passes(place)) filtered[scene]!++
      if (warned[place]) warnings[scene] = 1
    } else if (passing?.[place] && !counted[stack]) {
      counted[stack] = 1
      filtered[scene]!++
    }
  }
  return {
    get(sceneId) {
      const scene = scenes.numbers.get(sceneId)
      if (scene === undefined || !(total[scene] || filtered[scene])) return undefined
      return metadata(total[scene]!, filtered[scene]!, warnings[scene] === 1)
    },
  }
}

/** Returns the same object for equal values, so that views of unchanged scenes are not drawn again. */
function metadata(totalSize: number, filteredSize: number, anyImageAssessmentWarnings: boolean): SceneMetadata {
  const key = `${totalSize}/${filteredSize}/${anyImageAssessmentWarnings}`
  let known = made.get(key)
  if (!known) made.set(key, (known = { totalSize, filteredSize, anyImageAssessmentWarnings }))
  return known
}
const made = new Map<string, SceneMetadata>()
