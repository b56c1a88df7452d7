import type { FaceResource, PersonResource } from '../../../platform/engine/contract.ts'

/** Someone whom the engine recognised on several photographs. */
export interface Person {
  id: string
  /** null until the photographer names them. */
  name: string | null
  displayFaceId: string
  faceCount: number
}
export interface PersonFace {
  id: string
  assetId: string
  /** Left, top, right and bottom edge. */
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

/** Whom it shows, where it was asked for together with those of others. */
export function personOfFace({ relationships }: FaceResource): string | undefined {
  const person = relationships?.person?.data
  return person && 'id' in person ? person.id : undefined
}

/** So many faces come in one answer: more of them would hold up a key, here and in the engine. */
const FACES_EACH = 1000
const PEOPLE_EACH = 100

/** People whose faces are read together. */
export function inPortions(persons: readonly Person[]): Person[][] {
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

/** Who is on each image, by image id; people in the background do not count. */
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
