import type { Groups, ImageGroup } from '../types.ts'
import { type ComparedPhotograph, comparingBy, type DuplicateLimits, toComparedPhotograph } from './gates.ts'
import type { Found } from './types.ts'

/**
 * Groups photographs of a scene that hardly differ. The best ranked one of each group is its primary. Images must be in
 * order of capture.
 */
export function findDuplicates(images: Found[], verdicts: Groups['scenes'], limits: DuplicateLimits): ImageGroup[] {
  const areDuplicates = comparingBy(limits)
  const groups: ComparedPhotograph[][] = []
  for (const image of images) {
    const verdict = verdicts.get(image.id)
    const photograph = toComparedPhotograph(image, verdict)
    const group = groups.at(-1)
    const pause = group ? pauseBetween(group.at(-1)!, photograph) : 0
    const isSameScene = group && verdicts.get(group[0]!.id)?.scene === verdict?.scene
    if (isSameScene && group.every(member => areDuplicates(member, photograph, pause))) group.push(photograph)
    else groups.push([photograph])
  }
  const rank = (id: string) => verdicts.get(id)?.rank ?? 0
  return groups
    .filter(group => group.length > 1)
    .map(group => {
      const members = group.map(image => image.id)
      return { members, primary: members.reduce((best, id) => (rank(id) < rank(best) ? id : best)) }
    })
}

/** Returns the seconds between two photographs, or infinity if a capture time is missing. */
export function pauseBetween(previous: Found, image: Found): number {
  if (previous.capturedAt === undefined || image.capturedAt === undefined) return Number.POSITIVE_INFINITY
  return (image.capturedAt - previous.capturedAt) / 1000
}
