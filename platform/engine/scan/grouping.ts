import type { SceneAttributes } from '../contract.ts'
import { pauseBetween } from '../pictures/group/duplicates.ts'
import { compareFrames, type DuplicateLimits, type Frame } from '../pictures/group/gates.ts'
import { findHighlights, groupImages, inOrderOfCapture, isFound, type Tuning } from '../pictures/groups.ts'
import type {
  FaceFindings,
  Groups,
  Highlights,
  ImageGroup,
  ImageToGroup,
  Person,
  SceneVerdict,
} from '../pictures/types.ts'
import { snapshot } from '../records/database.ts'
import type { ImageRow } from '../records/images.ts'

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

export function groupProject({ database, project, ...tuning }: Place & Tuning): Grouping {
  const faces = readFaces(database, project)
  const images = readImages(database, project, faces)
  const known = new Map<string, Person>()
  for (const { id, name } of snapshot<Person>(database, 'select id, name from people where project = ?', project))
    known.set(id, { id, name, faces: [] })
  for (const [image, list] of faces)
    for (const [face, { person }] of list.entries()) known.get(person ?? '')?.faces.push({ image, face })

  const { scenes, duplicates, people } = groupImages(images, [...known.values()], tuning)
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

/** Those of one scene, or all. */
function readFaces(database: string, project: string, scene?: string): Map<string, FaceRow[]> {
  const faces = new Map<string, FaceRow[]>()
  for (const face of snapshot<FaceRow>(
    database,
    `select faces.* from faces join images on images.id = faces.image
      where images.project = ?1 and images.gone = 0 and (?2 is null or scene ->> '$.scene_id' = ?2)
      order by faces.image, faces.position`,
    project,
    scene ?? null,
  ))
    faces.set(face.image, [...(faces.get(face.image) ?? []), face])
  return faces
}

function readImages(database: string, project: string, faces: Map<string, FaceRow[]>, scene?: string): ImageToGroup[] {
  const images: ImageToGroup[] = []
  for (const { id, taken, captured_at, findings, iso } of snapshot<ImageRow & { iso: unknown }>(
    database,
    `select id, taken, captured_at, findings, shot ->> '$.iso' as iso from images
      where project = ?1 and gone = 0 and (?2 is null or scene ->> '$.scene_id' = ?2) order by path, id`,
    project,
    scene ?? null,
  )) {
    const found = findings ? JSON.parse(findings) : undefined
    images.push({
      id,
      capturedAt: taken ? Date.parse(taken) : (captured_at ?? undefined),
      iso: Number(iso) || undefined,
      findings: found && !found.problem ? { ...found, faces: (faces.get(id) ?? []).map(asFace) } : undefined,
    })
  }
  return images
}

function asFace({ face, descriptor }: FaceRow): FaceFindings {
  return { ...JSON.parse(face), descriptor }
}

/** What parts a photograph from the others of its scene, or does not. */
export function compareInScene({
  database,
  project,
  image,
  limits,
}: Place & { image: string; limits: DuplicateLimits }) {
  const verdicts = new Map<string, SceneAttributes>()
  for (const { id, scene } of snapshot<ImageRow>(
    database,
    `select id, scene from images where project = ?1 and gone = 0
      and scene ->> '$.scene_id' = (select scene ->> '$.scene_id' from images where id = ?2)`,
    project,
    image,
  ))
    verdicts.set(id, JSON.parse(scene!))
  const scene = verdicts.get(image)?.scene_id
  if (!scene) return []
  const images = readImages(database, project, readFaces(database, project, scene), scene)
  const frames = inOrderOfCapture(images.filter(isFound)).map((found): Frame => {
    const { focus_score = null, image_assessment_score_grey = null } = verdicts.get(found.id)!
    return { ...found, verdict: { focusScore: focus_score, grey: image_assessment_score_grey } }
  })
  const at = frames.findIndex(({ id }) => id === image)
  const one = frames[at]
  if (!one) return []
  /** From each frame to the one before it. */
  const pauses = frames.map((frame, index) => (index ? pauseBetween(frames[index - 1]!, frame) : 0))
  return frames.flatMap((other, index) => {
    if (index === at) return []
    const between = pauses.slice(Math.min(at, index) + 1, Math.max(at, index) + 1)
    return [{ id: other.id, ...compareFrames(one, other, Math.max(...between), limits) }]
  })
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
