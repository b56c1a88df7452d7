import type { Rotation } from '../../images/model/image.ts'
import { exifOrientationToDegrees } from '../../images/model/rotation.ts'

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

/** Has the browser turn a picture clockwise while it decodes it. The engine's pictures have no EXIF data of their own. */
export function turnJpeg(jpeg: Blob, rotation: Rotation): Blob {
  if (!rotation) return jpeg
  const code = { 90: 6, 180: 3, 270: 8 }[rotation]
  const marker = [0xff, 0xd8, 0xff, 0xe1, 0, 34, ...new TextEncoder().encode('Exif\0\0MM')]
  const orientation = [0, 42, 0, 0, 0, 8, 0, 1, 0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, code, 0, 0, 0, 0, 0, 0]
  return new Blob([new Uint8Array([...marker, ...orientation]), jpeg.slice(2)], { type: 'image/jpeg' })
}
