import type { FaceResource, PersonResource } from '../../../platform/engine/contract.ts'

/** A person whom the engine recognised in several photographs. */
export interface Person {
  id: string
  /** Null until the photographer names the person. */
  name: string | null
  displayFaceId: string
  faceCount: number
}
export interface PersonFace {
  id: string
  assetId: string
  /** The left, top, right and bottom edge. */
  bbox: readonly [number, number, number, number]
  background: boolean
}
export interface PeopleData {
  persons: readonly Person[]
  facesByPersonId: Readonly<Record<string, readonly PersonFace[]>>
}

export function toPerson({ id, attributes }: PersonResource): Person {
  return { id, name: attributes.name, displayFaceId: attributes.display_face_id, faceCount: attributes.face_count }
}

export function toPersonFace({ id, attributes, relationships }: FaceResource): PersonFace {
  const { xmin, ymin, xmax, ymax, background } = attributes
  const asset = relationships?.asset?.data
  return { id, assetId: asset && 'id' in asset ? asset.id : '', bbox: [xmin, ymin, xmax, ymax], background }
}

/** Returns the person in a face, when faces of several people were requested together. */
export function personOfFace({ relationships }: FaceResource): string | undefined {
  const person = relationships?.person?.data
  return person && 'id' in person ? person.id : undefined
}

/** The most faces in one answer. More would delay key presses, here and in the engine. */
const FACES_EACH = 1000
const PEOPLE_EACH = 100

/** Splits people into groups whose faces are requested together. */
export function splitForRequests(persons: readonly Person[]): Person[][] {
  const portions: Person[][] = []
  let faces = Number.POSITIVE_INFINITY
  for (const person of persons) {
    faces += person.faceCount
    if (faces > FACES_EACH || portions.at(-1)!.length === PEOPLE_EACH) {
      portions.push([])
      faces = person.faceCount
    }
    portions.at(-1)!.push(person)
  }
  return portions
}

/** Returns the people in each image, keyed by image id. People in the background do not count. */
export function imagePersonMap(people: Faces): Map<string, string[]> {
  const persons = new Map<string, string[]>()
  for (const [person, face] of faces(people)) {
    const seen = persons.get(face.assetId)
    if (!seen) persons.set(face.assetId, [person])
    else if (!seen.includes(person)) seen.push(person)
  }
  return persons
}

export function facePersonMap(people: Faces): Map<string, string> {
  return new Map(Array.from(faces(people), ([person, face]) => [face.id, person]))
}

type Faces = PeopleData['facesByPersonId']
function* faces(facesByPersonId: Faces): Generator<[person: string, face: PersonFace]> {
  for (const [person, faces] of Object.entries(facesByPersonId))
    for (const face of faces) if (!face.background) yield [person, face]
}
