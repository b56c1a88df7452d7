import type { FaceFindings } from '../types.ts'
import type { Face } from './faces.ts'
import { focusOf, type Grey, measureCells } from './focus.ts'

/** Shorter descriptors come from faces of which little can be seen, and from what is none: then the detector must be sure. */
const CLEAR = 2.3
const isReal = ({ clarity, likely }: Face) => clarity >= 1.8 || (clarity >= 1.4 && likely >= 0.98)
/** Things that look like a face do so from the front. */
const isBackground = ({ clarity, likely, turned }: Face) =>
  clarity < CLEAR && likely < (Math.abs(turned) > FROM_THE_SIDE ? 0.98 : 0.995)

/** Of the long edge. Larger faces show in the whole picture: what only a part of it shows is a shoe or a loaf of bread. */
const LARGEST_IN_PART = 0.2
/** In smaller pictures of eyes nothing can be told. */
const LEAST_EYE = 14
const FROM_THE_SIDE = 0.35
/** Behind dark glasses eyes look closed. */
const DARK_GLASSES = 0.65
/** Smaller faces all look alike. */
const LEAST_FACE = 40

/** Which of them are people, who matters, and whether they look well. */
export function judgeFaces(faces: Face[], grey: Grey): FaceFindings[] {
  const sizeOf = (face: Face) => Math.max((face.right - face.left) * grey.width, (face.bottom - face.top) * grey.height)
  const largestInPart = LARGEST_IN_PART * Math.max(grey.width, grey.height)
  const real = faces.filter(face => isReal(face) && (!face.inPart || sizeOf(face) < largestInPart))
  const largest = Math.max(...real.filter(face => !isBackground(face)).map(sizeOf))
  return real.map(face => {
    const { left, top, right, bottom, descriptor } = face
    const area = {
      left: left * grey.width,
      top: top * grey.height,
      width: (right - left) * grey.width,
      height: (bottom - top) * grey.height,
    }
    const fromCentre = Math.hypot(left + right - 1, top + bottom - 1) / Math.SQRT2
    const background = isBackground(face)
    return {
      left,
      top,
      right,
      bottom,
      background,
      closed: judgeEyes(face),
      focus: focusOf(measureCells(grey, area, Math.max(area.width, area.height) / 4)) ?? 0, // a sharp face has some texture
      main: background ? 0 : (sizeOf(face) / largest) * (1 - fromCentre / 2),
      isKnowable: face.clarity >= CLEAR && face.height >= LEAST_FACE,
      descriptor: Uint8Array.from(descriptor, value => Math.max(-127, Math.min(127, Math.round(value * 512)))),
    }
  })
}

function judgeEyes({ closed, eyeWidth, belowEyes, turned }: Face): number | null {
  if (eyeWidth < LEAST_EYE) return null
  // From the side the nose hides one of them, which may look closed or open.
  if (Math.abs(turned) > FROM_THE_SIDE) {
    const nearer = closed[turned > 0 ? 0 : 1]
    return nearer <= 0.4 ? nearer : null
  }
  const areClosed = closed.every(eye => eye >= 0.6) && belowEyes > DARK_GLASSES
  return areClosed || closed.every(eye => eye <= 0.4) ? (closed[0] + closed[1]) / 2 : null
}
