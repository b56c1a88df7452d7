import type { FaceResource, Resource } from '../../../platform/engine/contract.ts'
import { type Box, rotateNormalizedBox } from '../../images/model/crop.ts'
import type { Rotation } from '../../images/model/image.ts'
import { assessEyes, assessFocus, type EyeAssessment, type FocusAssessment } from './faceAssessments.ts'

/** A face that the engine found in a photograph. */
export interface Face {
  kind: 'face'
  id: string
  imageId: string
  /** The box in the picture as shown, from 0 to 1. */
  x: number
  y: number
  width: number
  height: number
  raw: Box
  isBackground: boolean
  eyes?: EyeAssessment
  focus?: FocusAssessment
  /** `main` is the probability that the photograph is about this person. */
  mainSubjectScores?: Readonly<Record<string, number>>
}

type Assessments = Readonly<Record<string, Readonly<Record<string, number>>>>

/** Returns the faces in the engine's order. */
export function parseFaceList(imageId: string, answer?: { data?: FaceResource[]; included?: Resource[] }): Face[] {
  const { data = [], included } = answer ?? {}
  return data.map(face => normalizeFace(face, imageId, data.length, included))
}

export function normalizeFace(
  { id, attributes }: FaceResource,
  imageId: string,
  faceCount: number,
  included: readonly Resource[] = [],
): Face {
  const { eye_assessment, focus_assessment, looking_down_assessment, mouth_assessment, main_subject_assessment } =
    assessmentsOf(id, included)
  return {
    kind: 'face',
    id,
    imageId,
    ...boxFields(attributes),
    isBackground: attributes.background,
    ...(eye_assessment && {
      eyes: assessEyes(attributes, eye_assessment, {
        mouth: mouth_assessment,
        // in a group, people look down at each other
        lookingDown: faceCount <= 2 ? looking_down_assessment?.looking_down : 0,
      }),
    }),
    ...(focus_assessment && { focus: assessFocus(focus_assessment.user_facing_score!) }),
    ...(main_subject_assessment && { mainSubjectScores: camelCaseKeys(main_subject_assessment) }),
  }
}

/** Returns the engine's assessments of a face, keyed by type. */
export function assessmentsOf(faceId: string, included: readonly Resource[] = []): Assessments {
  const mine = included.filter(({ relationships }) => {
    const face = relationships?.face?.data
    return !!face && 'id' in face && face.id === faceId
  })
  return Object.fromEntries(mine.map(({ type, attributes }) => [type, attributes as Record<string, number>]))
}

const camelCaseKeys = (record: Readonly<Record<string, number>>) =>
  Object.fromEntries(
    Object.entries(record).map(([key, value]) => [key.replace(/[-_](.)/g, (_, next) => next.toUpperCase()), value]),
  )

// ----------------------------------------------------------------------------------------- choosing a face

const distance = (a: { x: number; y: number }, b: { x: number; y: number }) => Math.hypot(a.x - b.x, a.y - b.y)

export const faceCentreDistance = ({ x, y, width, height }: Face) =>
  distance({ x: x + width / 2, y: y + height / 2 }, { x: 0.5, y: 0.5 })
export const faceRawCentre = ({ raw: { xmin, xmax, ymin, ymax } }: Pick<Face, 'raw'>) => ({
  x: (xmin + xmax) / 2,
  y: (ymin + ymax) / 2,
})
export const faceRawCentreDistance = (a: Face, b: Face) => distance(faceRawCentre(a), faceRawCentre(b))

export const faceNearestImageCentre = (faces: readonly Face[]) => nearest(faces, faceCentreDistance)
export const faceNearestTo = (face: Face, faces: readonly Face[]) =>
  nearest(faces, other => faceRawCentreDistance(face, other))

/** Returns the face nearest to a horizontal position, optionally only among those to its left or right. */
export function nearestFaceInDirection(
  faces: readonly Face[],
  place: number,
  direction?: 'left' | 'right',
): Face | undefined {
  const kept = faces.filter(face => {
    const { x } = faceRawCentre(face)
    return !direction || (direction === 'left' ? x < place : x > place)
  })
  return nearest(kept, ({ x }) => Math.abs(x - place))
}

/** Returns the nearest face, or the first one if several are equally near. */
function nearest(faces: readonly Face[], distanceOf: (face: Face) => number): Face | undefined {
  const distances = faces.map(distanceOf)
  return faces[distances.indexOf(Math.min(...distances))]
}

export const mainSubjectScore = ({ mainSubjectScores }: Face) => Math.round(100 * (mainSubjectScores?.main ?? 0)) / 100

/** Sorts faces by importance: the main subject comes first. */
export function byImportance(faces: readonly Face[]): Face[] {
  const isScored = !!faces[0]?.mainSubjectScores
  return faces.toSorted(
    (a, b) =>
      (isScored ? mainSubjectScore(b) - mainSubjectScore(a) : 0) || faceCentreDistance(a) - faceCentreDistance(b),
  )
}

/** Converts the box of a face from the stored picture to the turned picture. */
export function turnFace(face: Face, rotation: Rotation): Face {
  return rotation ? { ...face, ...boxFields(rotateNormalizedBox(face.raw, rotation)) } : face
}

const boxFields = ({ xmin, xmax, ymin, ymax }: Box) => ({
  x: xmin,
  y: ymin,
  width: xmax - xmin,
  height: ymax - ymin,
  raw: { xmin, xmax, ymin, ymax },
})
