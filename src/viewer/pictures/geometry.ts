import type { Rotation } from '../model/image.ts'
import { exifOrientationToDegrees } from '../model/rotation.ts'

export interface Size {
  width: number
  height: number
}

/** The largest size of the same shape that fits; small pictures grow too, since they stand in for the full one. */
export function fitInside(width: number, height: number, room: Size): Size {
  const scale = Math.min(room.width / width, room.height / height)
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) }
}

/** Mirrored codes have no turn of their own: the engine serves such pictures upright. */
export function rotationOfExif(code: string | null): Rotation {
  return exifOrientationToDegrees[Number(code)] ?? 0
}
