import { byImportance, type Face, faceNearestImageCentre, faceNearestTo } from '../../assessments/model/faces.ts'
import { noZoomTarget, type ZoomState } from '../../images/viewer.ts'

interface Situation {
  target: ZoomState
  /** Of the photograph that is looked at now, as shown; null as long as they are on their way. */
  faces: readonly Face[] | null
  /** The last that were known, also those of the photograph before: they tell where the followed face was. */
  lastKnown: readonly Face[]
  hasHotPoint: boolean
  /** The photographer chose the hot point of this photograph: its faces come too late. */
  isLocked: boolean
}

/** What the zoomed view looks at when another photograph comes, or when the faces of this one become known. */
export function followTarget({ target, faces, lastKnown, hasHotPoint, isLocked }: Situation): ZoomState {
  if (target.type === 'manual' || !faces) return target
  const people = faces.filter(face => !face.isBackground)
  if (target.type === 'face') {
    if (faces.some(({ id }) => id === target.faceId)) return target
    const former = lastKnown.find(({ id, isBackground }) => id === target.faceId && !isBackground)
    const next = former ? faceNearestTo(former, people) : faceNearestImageCentre(people)
    if (next) return { type: 'face', faceId: next.id }
  } else if (target.type === 'hotPoint' && isLocked && people.length) return target
  return defaultZoomTarget(faces, hasHotPoint)
}

/** Whom the photograph is about, else where it is the sharpest. */
export function defaultZoomTarget(faces: readonly Face[] | null, hasHotPoint: boolean): ZoomState {
  const [keySubject] = byImportance(faces?.filter(face => !face.isBackground) ?? [])
  if (keySubject) return { type: 'face', faceId: keySubject.id }
  return hasHotPoint ? { type: 'hotPoint' } : noZoomTarget
}
