import type { FaceFindings } from '../types.ts'
import { SAME_PERSON } from './people.ts'

/** Which part of the faces of two pictures is in both; undefined where only one of them shows any. */
export function sharedFaces(one: FaceFindings[], other: FaceFindings[]): number | undefined {
  const [fewer, more] = knowable(one, other)
  if (!more.length) return 1
  if (!fewer.length) return undefined
  const shared = fewer.filter(face => more.some(match => likeness(face, match) >= SAME_PERSON))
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
