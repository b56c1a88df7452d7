import { differentBits } from '../find/hash.ts'
import type { Groups, ImageGroup } from '../types.ts'
import type { Found } from './types.ts'

const LONGEST_PAUSE = 10_000
export const SAME_PICTURE = 12

/** Groups frames that hardly differ; the best ranked one of each is its primary. Images come in order of capture. */
export function findDuplicates(images: Found[], verdicts: Groups['scenes']): ImageGroup[] {
  const groups: Found[][] = []
  for (const image of images) {
    const group = groups.at(-1)
    if (group && isSoonAfter(group.at(-1)!, image) && group.every(member => isSamePicture(member, image)))
      group.push(image)
    else groups.push([image])
  }
  const score = (id: string) => verdicts.get(id)?.score ?? 0
  return groups
    .filter(group => group.length > 1)
    .map(group => {
      const members = group.map(image => image.id)
      return { members, primary: members.reduce((best, id) => (score(id) > score(best) ? id : best)) }
    })
}

const isSoonAfter = (previous: Found, image: Found) =>
  previous.capturedAt !== undefined &&
  image.capturedAt !== undefined &&
  image.capturedAt - previous.capturedAt <= LONGEST_PAUSE

const isSamePicture = (one: Found, other: Found) =>
  differentBits(one.findings.hash, other.findings.hash) <= SAME_PICTURE
