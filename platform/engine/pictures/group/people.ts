import { randomUUID } from 'node:crypto'
import { countDifferences } from '../find/hash.ts'
import type { FaceFindings, FaceRef, Person } from '../types.ts'
import type { Found } from './types.ts'

/**
 * Faces with at least this mean likeness (cosine) count as one person. Joining two people is worse than splitting one:
 * of 200 strangers, 0.4 joins 14 to another one and 0.46 none, though it loses one in twenty faces of the same person
 * more.
 */
export const SAME_PERSON = 0.46
/** Descriptors have 512 signs. Those of one person differ in no more than this, those of most others in more. */
export const MOST_SIGNS = 222
/** From this value of `main` on, a photograph is about somebody. */
export const MAIN_SUBJECT = 0.5

/**
 * Finds who appears where: first within each scene, where people look alike, then over the whole shoot. Somebody who
 * was seen only once counts only if the photograph is about them.
 */
export function groupFaces(scenes: Found[][], known: Person[]): Person[] {
  const clusters = merge(scenes.flatMap(scene => merge(scene.flatMap(facesOf))))
  const people = clusters
    .filter(({ faces }) => faces.length > 1 || faces[0]!.findings.main >= MAIN_SUBJECT)
    .map(({ faces }) => faces.sort((a, b) => showsWell(b.findings) - showsWell(a.findings)).map(({ ref }) => ref))
  return identify(people, known)
}

interface Face {
  ref: FaceRef
  findings: FaceFindings
}
/** Faces that count as one person. The mean likeness of two clusters follows from their sums alone. */
interface Cluster {
  faces: Face[]
  images: Set<string>
  sum: Float32Array
  /** The signs of the sum's values, one bit each. They quickly tell that somebody is another person. */
  signs: Int32Array
}

function facesOf({ id, findings }: Found): Cluster[] {
  return findings.faces.flatMap((face, index) => {
    if (face.background || !face.isKnowable) return []
    const values = new Int8Array(face.descriptor.buffer, face.descriptor.byteOffset, face.descriptor.length)
    const length = lengthOf(values)
    const sum = Float32Array.from(values, value => value / length)
    return [
      { faces: [{ ref: { image: id, face: index }, findings: face }], images: new Set([id]), sum, signs: signsOf(sum) },
    ]
  })
}

/** Joins each cluster to the one it is most like, the largest first, until none are alike. */
function merge(clusters: Cluster[]): Cluster[] {
  const kept: Cluster[] = []
  for (const cluster of clusters.toSorted((a, b) => b.faces.length - a.faces.length)) {
    const match = findMatch(cluster, kept)
    if (match) join(match, cluster)
    else kept.push(cluster)
  }
  return kept.length < clusters.length && kept.length > 1 ? merge(kept) : kept
}

function findMatch(cluster: Cluster, others: Cluster[]): Cluster | undefined {
  let match: Cluster | undefined
  let best = SAME_PERSON
  for (const other of others) {
    if (countDifferences(cluster.signs, other.signs) > MOST_SIGNS) continue
    const likeness = product(cluster.sum, other.sum) / (cluster.faces.length * other.faces.length)
    if (likeness <= best || !cluster.images.isDisjointFrom(other.images)) continue
    match = other
    best = likeness
  }
  return match
}

function join(into: Cluster, { faces, images, sum }: Cluster) {
  into.faces.push(...faces)
  for (const image of images) into.images.add(image)
  for (let i = 0; i < sum.length; i++) into.sum[i]! += sum[i]!
  into.signs = signsOf(into.sum)
}

export function signsOf(values: Float32Array | Int8Array): Int32Array {
  const signs = new Int32Array(values.length / 32)
  for (let i = 0; i < values.length; i++) if (values[i]! < 0) signs[i >> 5]! |= 1 << (i & 31)
  return signs
}

/** Returns the length of a vector. `Math.hypot` takes ten times as long. */
export function lengthOf(values: Int8Array): number {
  let sum = 0
  for (const value of values) sum += value * value
  return Math.sqrt(sum)
}

function product(a: Float32Array, b: Float32Array): number {
  let [one, two, three, four] = [0, 0, 0, 0]
  for (let i = 0; i < a.length; i += 4) {
    one += a[i]! * b[i]!
    two += a[i + 1]! * b[i + 1]!
    three += a[i + 2]! * b[i + 2]!
    four += a[i + 3]! * b[i + 3]!
  }
  return one + two + three + four
}

const showsWell = ({ main, focus, closed }: FaceFindings) => main + focus - (closed ?? 0.5)

/** Gives known people their id and name back: each goes to the group that shares most faces with them. */
function identify(groups: FaceRef[][], known: Person[]): Person[] {
  const key = ({ image, face }: FaceRef) => `${image} ${face}`
  const groupOf = new Map(groups.flatMap((faces, group) => faces.map(face => [key(face), group] as const)))
  const claims = known.flatMap(person => {
    const shared = new Map<number, number>()
    for (const face of person.faces) {
      const group = groupOf.get(key(face))
      if (group !== undefined) shared.set(group, (shared.get(group) ?? 0) + 1)
    }
    return Array.from(shared, ([group, count]) => ({ person, group, count }))
  })
  const named = ({ person }: { person: Person }) => Number(person.name !== null)
  const identities = new Map<number, Person>()
  const placed = new Set<Person>()
  for (const { person, group } of claims.sort((a, b) => named(b) - named(a) || b.count - a.count)) {
    if (identities.has(group) || placed.has(person)) continue
    identities.set(group, person)
    placed.add(person)
  }
  return groups
    .map((faces, group): Person => {
      const { id = randomUUID(), name = null } = identities.get(group) ?? {}
      return { id, name, faces }
    })
    .sort((a, b) => b.faces.length - a.faces.length)
}
