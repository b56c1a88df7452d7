import { bitsOf, countDifferences } from '../find/hash.ts'
import type { Highlights, PictureFindings, SceneVerdict } from '../types.ts'
import { type ComparableFace, comparableFaces, isPersonIn, sharedFaces } from './likeness.ts'

/** How many bits may differ: fewer than in a burst, since photographs of different days are compared here. */
const ALIKE = 8
/** Family groups around one couple have half or two thirds of the people in common. */
const SAME_PEOPLE = 0.75

type Verdict = Pick<SceneVerdict, 'scene' | 'rank' | 'score'>
interface Photograph {
  id: string
  findings: Pick<PictureFindings, 'hash' | 'faces'>
}

/**
 * Finds the best photographs of a shoot: one of each scene, only one of scenes that look alike, and none with a score
 * below `floor`.
 */
export function findHighlights(images: Photograph[], scenes: ReadonlyMap<string, Verdict>, floor: number): Highlights {
  const isBetter = (one: Verdict, other: Verdict) =>
    one.score < floor === other.score < floor ? one.rank < other.rank : one.score >= floor
  const best = new Map<string, Verdict & { image: Photograph }>()
  for (const image of images) {
    const verdict = scenes.get(image.id)
    if (!verdict) continue
    const rival = best.get(verdict.scene)
    if (!rival || isBetter(verdict, rival)) best.set(verdict.scene, { ...verdict, image })
  }
  const eligible = [...best.values()].filter(({ score }) => score >= floor).sort((a, b) => b.score - a.score)
  const groups: { members: string[]; bits: Int32Array; photograph: ComparableFace[][] }[] = []
  for (const { image } of eligible) {
    const { hash, faces } = image.findings
    const bits = bitsOf(hash)
    const people = comparableFaces(faces)
    // Thousands of portraits before one backdrop are compared with each other. Most pairs have nobody in common, which
    // is quick to find out.
    const alike = groups.find(
      group =>
        countDifferences(group.bits, bits) <= ALIKE &&
        (!people.length || people.some(face => isPersonIn(group.photograph, face))) &&
        (sharedFaces(group.photograph, [people]) ?? 0) >= SAME_PEOPLE,
    )
    if (alike) alike.members.push(image.id)
    else groups.push({ members: [image.id], bits, photograph: [people] })
  }
  return {
    groups: groups.map(({ members }) => ({ primary: members[0]!, members })),
    totalScenes: best.size,
    scoredScenes: best.size,
    eligibleScenes: eligible.length,
    droppedScenes: best.size - eligible.length,
  }
}
