import { countDifferences } from '../find/hash.ts'
import type { FaceFindings } from '../types.ts'
import { MOST_SIGNS, SAME_PERSON, signsOf } from './people.ts'

/** Which part of the faces of two pictures is in both; undefined where only one of them shows any. */
export function sharedFaces(one: FaceFindings[], other: FaceFindings[]): number | undefined {
  const [fewer, more] = knowable(one, other)
  if (!more.length) return 1
  if (!fewer.length) return undefined
  const shared = fewer.filter(face => more.some(match => isSamePerson(face, match)))
  return (2 * shared.length) / (fewer.length + more.length)
}

/** Of the faces that both could share the one that is least like any in the other frame; null without faces. */
export function likenessOfFaces(one: FaceFindings[], other: FaceFindings[]): number | null {
  const [fewer, more] = knowable(one, other)
  if (!fewer.length) return null
  return Math.min(...fewer.map(face => Math.max(...more.map(match => likeness(face, match)))))
}

function knowable(...pictures: [FaceFindings[], FaceFindings[]]): [fewer: FaceFindings[], more: FaceFindings[]] {
  const [one, other] = pictures.map(faces => faces.filter(face => !face.background && face.isKnowable !== false))
  return one!.length < other!.length ? [one!, other!] : [other!, one!]
}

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
