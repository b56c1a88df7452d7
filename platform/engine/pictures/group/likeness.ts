import { countDifferences } from '../find/hash.ts'
import type { FaceFindings } from '../types.ts'
import { MAIN_SUBJECT, MOST_SIGNS, SAME_PERSON, signsOf } from './people.ts'

/**
 * Returns which part of the people in front in some photographs and in others is in both, undefined where only one side shows
 * any. Guests behind them come and go: they may be seen again, but do not count.
 */
export function sharedFaces(some: FaceFindings[][], others: FaceFindings[][]): number | undefined {
  const [one, other] = [facesAFrame(some, others), facesAFrame(others, some)]
  if (!one.all !== !other.all) return undefined
  return one.all ? (one.shared + other.shared) / (one.all + other.all) : 1
}

/** How many a frame that shows any has, and how many of them are in others too. */
function facesAFrame(frames: FaceFindings[][], others: FaceFindings[][]): { all: number; shared: number } {
  let [shown, all, shared] = [0, 0, 0]
  for (const faces of frames) {
    const before = all
    for (const face of faces) {
      if (!isInFront(face)) continue
      all++
      if (isIn(others, face)) shared++
    }
    if (all > before) shown++
  }
  return { all: all / (shown || 1), shared: shared / (shown || 1) }
}

/** Whether somebody who is in front, and in two of these photographs or more, is in none of the others. */
export function hasSomebodyLeft(photographs: FaceFindings[][], others: FaceFindings[][]): boolean {
  return photographs
    .flat()
    .some(face => isInFront(face) && !isIn(others, face) && photographs.filter(faces => isIn([faces], face)).length > 1)
}

const isIn = (photographs: FaceFindings[][], face: FaceFindings): boolean =>
  photographs.some(faces => faces.some(match => isKnowable(match) && isSamePerson(face, match)))

/** Of the faces that both could share the one that is least like any in the other frame; null without faces. */
export function likenessOfFaces(one: FaceFindings[], other: FaceFindings[]): number | null {
  const [fewer, more] = [one, other].map(faces => faces.filter(isKnowable)).sort((a, b) => a.length - b.length) as [
    FaceFindings[],
    FaceFindings[],
  ]
  if (!fewer.length) return null
  return Math.min(...fewer.map(face => Math.max(...more.map(match => likeness(face, match)))))
}

const isKnowable = (face: FaceFindings): boolean => !face.background && face.isKnowable !== false
const isInFront = (face: FaceFindings): boolean => isKnowable(face) && face.main >= MAIN_SUBJECT

/** Quick where others are compared, as thousands of portraits before one backdrop are. */
const isSamePerson = (one: FaceFindings, other: FaceFindings): boolean =>
  countDifferences(signs(one), signs(other)) <= MOST_SIGNS && likeness(one, other) >= SAME_PERSON

const known = new WeakMap<FaceFindings, Int32Array>()
function signs(face: FaceFindings): Int32Array {
  let found = known.get(face)
  if (!found) known.set(face, (found = signsOf(Int8Array.from(face.descriptor))))
  return found
}

function likeness({ descriptor: one }: FaceFindings, { descriptor: other }: FaceFindings): number {
  let [product, length, otherLength] = [0, 0, 0]
  for (let i = 0; i < one.length; i++) {
    const [a, b] = [(one[i]! << 24) >> 24, (other[i]! << 24) >> 24]
    product += a * b
    length += a * a
    otherLength += b * b
  }
  return product / Math.sqrt(length * otherLength || 1)
}
