import { differentBits } from '../find/hash.ts'
import type { Groups, Highlights, ImageToGroup } from '../types.ts'
import { SAME_PICTURE } from './duplicates.ts'
import type { Found } from './types.ts'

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
  const groups: Found[][] = []
  for (const { image } of eligible) {
    const alike = groups.find(([first]) => differentBits(first!.findings.hash, image.findings.hash) <= SAME_PICTURE)
    if (alike) alike.push(image)
    else groups.push([image])
  }
  return {
    groups: groups.map(group => ({ primary: group[0]!.id, members: group.map(image => image.id) })),
    totalScenes: best.size,
    scoredScenes: best.size,
    eligibleScenes: eligible.length,
    droppedScenes: best.size - eligible.length,
  }
}
