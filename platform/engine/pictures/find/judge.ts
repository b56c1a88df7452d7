import type { FaceFindings } from '../types.ts'
import type { Face } from './faces.ts'
import { focusOf, type Grey, measureCells } from './focus.ts'

/** Shorter descriptors come from faces that show little, and from no faces: then the detector must be sure. */
const CLEAR = 2.3
const VERY_CLEAR = 2.8
const isReal = ({ clarity, likely }: Face) => clarity >= 1.8 || (clarity >= 1.4 && likely >= 0.98)
const isFromTheSide = (turned: number) => Math.abs(turned) > 0.35
/**
 * Whether a face is in the background, or no face at all. Things look like faces only from the front, and each look
 * finds their eyes in another place.
 */
const isBackground = ({ clarity, likely, turned, unsure }: Face) =>
  isFromTheSide(turned)
    ? clarity < CLEAR && likely < 0.98
    : (clarity < CLEAR && likely < 0.995) || (clarity < VERY_CLEAR && unsure > 0.85)

/**
 * As a share of the long edge. Larger faces are found in the whole picture: what shows only in a part is a shoe or a
 * loaf of bread.
 */
const LARGEST_IN_PART = 0.2
/** In pixels. Smaller pictures of an eye show nothing. */
const LEAST_EYE = 14
/** Behind dark glasses eyes look closed. */
const DARK_GLASSES = 0.65
/** The gap between the lids of half open eyes; see `lidGap`. */
const HALF_OPEN = 0.25
const LOW = 0.5
const NEARLY_SHUT = 0.85
const BARELY_OPEN = 0.75
/** In log odds; see `seemShut`. */
const PERHAPS_SHUT = -2
const BENT_DOWN = 0.6
/** In pixels. Smaller faces all look alike. */
const LEAST_FACE = 40

/** Tells which faces belong to people, who matters, and whether they look good. */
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
      ...judgeEyes(face),
      ...(laughs(face) && { laughs: true }),
      focus: focusOf(measureCells(grey, area, Math.max(area.width, area.height) / 4)) ?? 0, // a sharp face has some texture
      main: background ? 0 : (sizeOf(face) / largest) * (1 - fromCentre / 2),
      isKnowable: face.clarity >= CLEAR && face.height >= LEAST_FACE,
      ...(isFromTheSide(face.turned) && { isFromTheSide: true }),
      descriptor: Uint8Array.from(descriptor, value => Math.max(-127, Math.min(127, Math.round(value * 512)))),
    }
  })
}

/** Whether a face laughs. Smiles for the camera are narrower or show less, and so are the mouths of people who talk. */
const laughs = ({ mouth }: Face) => mouth.width >= 1 && mouth.gap >= 0.16

function judgeEyes(face: Face): Pick<FaceFindings, 'closed' | 'eyes'> {
  const { closed, eyeWidth, belowEyes, noseReach, turned } = face
  if (eyeWidth < LEAST_EYE) return { closed: null }
  // Seen from the side, the nose hides one of the eyes, which may look closed or open.
  if (isFromTheSide(turned)) {
    const nearer = closed[turned > 0 ? 0 : 1]
    return { closed: nearer <= 0.4 ? 0 : null }
  }
  if (belowEyes < DARK_GLASSES && closed.some(eye => eye >= 0.5)) return { closed: null, eyes: 'glasses' }
  const measured = loweredLids(face)
  const areShut = measured >= LOW && closed.every(eye => eye >= 0.6)
  const lids = areShut ? 1 : measured
  if (lids >= LOW && noseReach > BENT_DOWN && closed.every(eye => eye > 0.3))
    return { closed: lids, eyes: 'looking down' }
  if (areShut) return { closed: 1 }
  return lids >= NEARLY_SHUT && seemShut(closed) > PERHAPS_SHUT && !laughs(face)
    ? { closed: 1, eyes: 'blinking' }
    : { closed: Math.min(lids, BARELY_OPEN) }
}

/**
 * Returns how far the lids are down, from 0 to 1. Neither the model nor the gap between the lids is enough: some people
 * have narrow eyes, and a hair or a glint makes open eyes look shut. If one eye is hidden, the other one counts.
 */
function loweredLids({ closed, lidGap }: Face): number {
  const lids = seemShut(closed) / 10 + (HALF_OPEN - lidGap) / 0.05
  return Number(Math.min(1, Math.max(0, (lids + 0.8) / 1.8)).toFixed(2))
}

/** Returns how likely both eyes are shut, as the mean of their log odds. Neither eye counts as beyond doubt. */
function seemShut(closed: readonly number[]): number {
  const odds = closed.map(eye => Math.min(12, Math.max(-12, Math.log(eye / (1 - eye)))))
  return odds.reduce((sum, one) => sum + one, 0) / odds.length
}
