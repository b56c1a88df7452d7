import { bitsOf, countDifferences } from '../find/hash.ts'
import type { Groups, Highlights, ImageToGroup } from '../types.ts'
import type { Found } from './types.ts'

/** Bits that differ. Frames of a burst may differ in more, but here photographs of different days are compared. */
const ALIKE = 8

/** The best images of the shoot: that of each scene, one for scenes that look alike, none below the floor. */
export function findHighlights(images: ImageToGroup[], scenes: Groups['scenes'], floor: number): Highlights {
  const best = new Map<string, { image: Found; score: number }>()
  for (const image of images) {
    const verdict = scenes.get(image.id)
    if (!verdict || !image.findings) continue
    const rival = best.get(verdict.scene)
    if (!rival || verdict.score > rival.score) best.set(verdict.scene, { image: image as Found, score: verdict.score })
  }
  const eligible = [...best.values()].filter(({ score }) => score >= floor).sort((a, b) => b.score - a.score)
  const groups: { members: string[]; bits: Int32Array }[] = []
  for (const { image } of eligible) {
    const bits = bitsOf(image.findings.hash)
    const alike = groups.find(group => countDifferences(group.bits, bits) <= ALIKE)
    if (alike) alike.members.push(image.id)
    else groups.push({ members: [image.id], bits })
  }
  return {
    groups: groups.map(({ members }) => ({ primary: members[0]!, members })),
    totalScenes: best.size,
    scoredScenes: best.size,
    eligibleScenes: eligible.length,
    droppedScenes: best.size - eligible.length,
  }
}
