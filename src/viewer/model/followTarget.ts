import { byImportance, type Face, faceNearestImageCentre, faceNearestTo } from '../../assessments/model/faces.ts'
import { noZoomTarget, type ZoomState } from '../../images/viewer.ts'

interface Situation {
  target: ZoomState
  /** The faces of the current photograph as shown, or null until they are known. */
  faces: readonly Face[] | null
  /** The last known faces, perhaps of the former photograph. They tell where the followed face was. */
  lastKnown: readonly Face[]
  hasHotPoint: boolean
  /**
   * Whether the photographer zoomed to the hot point of this photograph. Faces that are found later do not change that.
   */
  isLocked: boolean
}

/** Returns the target of the zoomed view when another photograph is shown, or when the faces of this one are found. */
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

/** Returns the main subject, or else the sharpest point. */
export function defaultZoomTarget(faces: readonly Face[] | null, hasHotPoint: boolean): ZoomState {
  const [keySubject] = byImportance(faces?.filter(face => !face.isBackground) ?? [])
  if (keySubject) return { type: 'face', faceId: keySubject.id }
  return hasHotPoint ? { type: 'hotPoint' } : noZoomTarget
}
