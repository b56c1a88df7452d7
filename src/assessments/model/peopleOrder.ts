import type { PeopleData, Person } from './people.ts'

/** A person as lists show them, with a number that follows the count of their scenes. */
export interface ListedPerson extends Person {
  personNumber: number
  /** Empty until the photographer names the person. */
  displayName: string
}

/** The scenes in which each person appears, keyed by person id. */
export type ScenesByPerson = ReadonlyMap<string, ReadonlySet<string>>

export function scenesByPerson(
  imagePersons: ReadonlyMap<string, readonly string[]>,
  sceneOf: (imageId: string) => string | undefined,
): ScenesByPerson {
  const scenes = new Map<string, Set<string>>()
  for (const [imageId, persons] of imagePersons) {
    const scene = sceneOf(imageId)
    if (scene === undefined) continue
    for (const person of persons) {
      const seen = scenes.get(person)
      if (seen) seen.add(scene)
      else scenes.set(person, new Set([scene]))
    }
  }
  return scenes
}

export function listPeople(persons: readonly Person[], scenes: ScenesByPerson): ListedPerson[] {
  const sceneCount = (person: Person) => scenes.get(person.id)?.size ?? 0
  return persons
    .toSorted((a, b) => sceneCount(b) - sceneCount(a) || b.faceCount - a.faceCount || (a.id < b.id ? -1 : 1))
    .map((person, index) => ({ ...person, personNumber: index + 1, displayName: person.name?.trim() ?? '' }))
}

/**
 * Returns the people who matter most: those in half of all scenes with people, or in a fifth if there are many people.
 */
export function keyPeople(scenes: ScenesByPerson): ReadonlySet<string> {
  const all = new Set([...scenes.values()].flatMap(seen => [...seen]))
  const share = scenes.size <= 6 ? 0.5 : 0.2
  return new Set([...scenes].filter(([, seen]) => seen.size >= share * all.size).map(([person]) => person))
}

/** Returns up to four faces that represent a person best: from different scenes, spread over the shoot. */
export function sampleFaces(
  faces: PeopleData['facesByPersonId'][string],
  sceneOf: (imageId: string) => string | undefined,
) {
  const scenes = new Set<string>()
  const ofScenes = faces.filter(({ assetId, background }) => {
    const scene = background ? undefined : sceneOf(assetId)
    if (scene === undefined || scenes.has(scene)) return false
    scenes.add(scene)
    return true
  })
  if (ofScenes.length <= 4) return ofScenes
  return [0, 1, 2, 3].map(place => ofScenes[Math.round((place * (ofScenes.length - 1)) / 3)]!)
}
