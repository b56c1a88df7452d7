import type { FaceResource, PersonResource, Resource } from '../contract.ts'
import type { Engine } from '../engine.ts'
import { focusScore } from '../pictures/groups.ts'
import { turnBox } from '../pictures/turn.ts'
import type { FaceFindings } from '../pictures/types.ts'
import { findImage, type ImageRow, rotationOf } from '../records/images.ts'
import { resource } from '../requests/check.ts'
import { Refusal } from '../requests/refusal.ts'
import type { Answers } from '../requests/router.ts'

interface FaceRow {
  id: string
  image: string
  face: string
}

export function answerPeople({ database, projects }: Engine): Answers {
  return {
    listPeople({ params }) {
      const people = database.all<{ id: string; name: string | null; display_face: string; faces: number }>(
        `select people.id, name, display_face, count(faces.id) as faces from people
          join faces on faces.person = people.id join images on images.id = faces.image and images.gone = 0
          where people.project = ? group by people.id order by faces desc, people.rowid`,
        projects.get(params.project).id,
      )
      return {
        data: people.map(
          ({ id, name, display_face, faces }): PersonResource => ({
            type: 'person',
            id,
            attributes: { name, display_face_id: display_face, face_count: faces },
          }),
        ),
      }
    },

    listPersonFaces({ params }) {
      const faces = database.all<FaceRow & { person: string } & Pick<ImageRow, 'turned' | 'rotation'>>(
        `select faces.id, image, face, person, turned, rotation from faces
          join images on images.id = faces.image and images.gone = 0
          where person in (select value from json_each(?)) and images.project = ? order by images.path`,
        JSON.stringify(params.person.split(',')),
        params.project,
      )
      return { data: faces.map(face => withPerson(asFace(face, rotationOf(face) ?? 1), face.person)) }
    },

    renamePerson({ params, body }) {
      const name = resource(body.data).attributes.name
      if (typeof name !== 'string' && name !== null) throw new Refusal(400, 'The name must be a text')
      const renamed = database.run(
        'update people set name = ? where id = ? and project = ?',
        name?.trim() || null,
        params.person,
        params.project,
      )
      if (!renamed) throw new Refusal(404, 'This person does not exist')
    },

    listFaces({ params, query }) {
      const image = findImage(database, params.asset)
      if (!image) throw new Refusal(404, 'This image does not exist')
      const faces = database.all<FaceRow>(
        'select id, image, face from faces where image = ? order by position',
        image.id,
      )
      const rotation = query?._rotated ? (rotationOf(image) ?? 1) : 1
      return {
        data: faces.map(face => asFace(face, rotation)),
        ...(query?.include && { included: faces.flatMap(assessmentsOf) }),
      }
    },
  }
}

function asFace({ id, image, face }: FaceRow, rotation: number): FaceResource {
  const found = JSON.parse(face) as FaceFindings
  const { left, top, right, bottom } = turnBox(found, rotation)
  return {
    type: 'face',
    id,
    attributes: {
      xmin: left,
      ymin: top,
      xmax: right,
      ymax: bottom,
      background: found.background,
    },
    relationships: { asset: { data: { type: 'asset', id: image } } },
  }
}

function withPerson(face: FaceResource, id: string): FaceResource {
  return { ...face, relationships: { ...face.relationships, person: { data: { type: 'person', id } } } }
}

/** The probability of looking down when the lids are low. Otherwise the eyes are closed. */
const LOOKING_DOWN = 0.6

/** Returns the probability of each state of the eyes. */
function eyesOf({ closed, eyes }: FaceFindings): Record<string, number> {
  if (eyes === 'glasses') return { glasses: 1 }
  if (closed === null) return { not_in_view: 1 }
  if (eyes === 'blinking') return { mid_blink: 1 }
  const rest = eyes === 'looking down' ? 1 - LOOKING_DOWN : 1
  return {
    open_eye: rest * Math.max(0, 1 - 2 * closed),
    partially_open_eye: rest * (1 - Math.abs(2 * closed - 1)),
    closed_eye: rest * Math.max(0, 2 * closed - 1),
  }
}

/** Returns the assessments of a face. Those that the picture cannot show are left out. */
function assessmentsOf({ id, face }: FaceRow): Resource[] {
  const found = JSON.parse(face) as FaceFindings
  const { background, focus, main } = found
  const assessment = (type: string, attributes: Record<string, number>): Resource => ({
    type,
    id: `${type}-${id}`,
    attributes,
    relationships: { face: { data: { type: 'face', id } } },
  })
  return [
    assessment('eye_assessment', eyesOf(found)),
    ...(found.eyes === 'looking down' ? [assessment('looking_down_assessment', { looking_down: LOOKING_DOWN })] : []),
    assessment('focus_assessment', { user_facing_score: focusScore(focus) }),
    assessment(
      'main_subject_assessment',
      background ? { main: 0, secondary: 0, 'not-important': 1 } : { main, secondary: 1 - main, 'not-important': 0 },
    ),
  ]
}
