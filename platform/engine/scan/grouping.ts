import { snapshot } from '../database.ts'
import type { ImageRow } from '../images.ts'
import { groupImages } from '../pictures/groups.ts'
import type { FaceFindings, ImageGroup, ImageToGroup, Person, SceneVerdict } from '../pictures/types.ts'

/** What the images of a project have in common. */
export interface Grouping {
  scenes: [image: string, SceneVerdict][]
  duplicates: ImageGroup[]
  people: { id: string; name: string | null; faces: string[] }[]
}

interface FaceRow {
  id: string
  image: string
  face: string
  descriptor: Uint8Array
  person: string | null
}

/** Reads a project from the database and groups its images: long work, for a thread of its own. */
export function groupProject(database: string, project: string): Grouping {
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

  const { scenes, duplicates, people } = groupImages(images, [...known.values()])
  return {
    scenes: [...scenes],
    duplicates,
    people: people.map(person => ({
      ...person,
      faces: person.faces.flatMap(({ image, face }) => faces.get(image)?.[face]?.id ?? []),
    })),
  }
}

function asFace({ face, descriptor }: FaceRow): FaceFindings {
  return { ...JSON.parse(face), descriptor }
}

/** What a worker thread does. */
export default (project: Parameters<typeof groupProject>) => groupProject(...project)
