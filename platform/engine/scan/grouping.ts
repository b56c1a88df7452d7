import { snapshot } from '../database.ts'
import type { ImageRow } from '../images.ts'
import { findHighlights, groupImages, type Tuning } from '../pictures/groups.ts'
import type {
  FaceFindings,
  Groups,
  Highlights,
  ImageGroup,
  ImageToGroup,
  Person,
  SceneVerdict,
} from '../pictures/types.ts'

/** What the images of a project have in common. */
export interface Grouping {
  scenes: [image: string, SceneVerdict][]
  duplicates: ImageGroup[]
  people: { id: string; name: string | null; displayFace: string }[]
  /** Only faces that were somebody else's, or nobody's, until now. */
  faces: [face: string, person: string | null][]
}

interface Place {
  /** Its file. */
  database: string
  project: string
}
interface FaceRow {
  id: string
  image: string
  face: string
  descriptor: Uint8Array
  person: string | null
}

// Both read a project from the database: long work, for a thread of its own.

export function groupProject({ database, project, closedEyesPenalty }: Place & Tuning): Grouping {
  const faces = new Map<string, FaceRow[]>()
  for (const face of snapshot<FaceRow>(
    database,
    `select faces.* from faces join images on images.id = faces.image
      where images.project = ? and images.gone = 0 order by faces.image, faces.position`,
    project,
  ))
    faces.set(face.image, [...(faces.get(face.image) ?? []), face])

  const images: ImageToGroup[] = []
  for (const { id, taken, captured_at, findings } of snapshot<ImageRow>(
    database,
    'select id, taken, captured_at, findings from images where project = ? and gone = 0 order by path, id',
    project,
  )) {
    const found = findings ? JSON.parse(findings) : undefined
    images.push({
      id,
      capturedAt: taken ? Date.parse(taken) : (captured_at ?? undefined),
      findings: found && !found.problem ? { ...found, faces: (faces.get(id) ?? []).map(asFace) } : undefined,
    })
  }

  const known = new Map<string, Person>()
  for (const { id, name } of snapshot<Person>(database, 'select id, name from people where project = ?', project))
    known.set(id, { id, name, faces: [] })
  for (const [image, list] of faces)
    for (const [face, { person }] of list.entries()) known.get(person ?? '')?.faces.push({ image, face })

  const { scenes, duplicates, people } = groupImages(images, [...known.values()], { closedEyesPenalty })
  const personOf = new Map<string, string>()
  const found = people.flatMap(({ id, name, faces: theirs }) => {
    const ids = theirs.flatMap(({ image, face }) => faces.get(image)?.[face]?.id ?? [])
    for (const face of ids) personOf.set(face, id)
    return ids[0] ? [{ id, name, displayFace: ids[0] }] : []
  })
  const moved = [...faces.values()].flat().filter(({ id, person }) => person !== (personOf.get(id) ?? null))
  return {
    scenes: [...scenes],
    duplicates,
    people: found,
    faces: moved.map(({ id }) => [id, personOf.get(id) ?? null]),
  }
}

function asFace({ face, descriptor }: FaceRow): FaceFindings {
  return { ...JSON.parse(face), descriptor }
}

export function highlightsOf({ database, project, floor }: Place & { floor: number }): Highlights {
  const images: ImageToGroup[] = []
  const scenes = new Map<string, Pick<SceneVerdict, 'scene' | 'score'>>()
  // The best image of each scene: SQLite takes the other columns from the row of the highest score.
  for (const { id, scene, score, hash } of snapshot<{ id: string; scene: string; score: number; hash: string }>(
    database,
    `select id, scene ->> '$.scene_id' as scene, max(score) as score, findings ->> '$.hash' as hash from images
      where project = ? and gone = 0 and score is not null group by 2 order by path`,
    project,
  )) {
    images.push({ id, findings: { hash, focus: null, faces: [] } })
    scenes.set(id, { scene, score })
  }
  return findHighlights(images, scenes as Groups['scenes'], floor)
}
