import type { FaceFindings, SceneVerdict } from '../types.ts'
import type { Found } from './types.ts'

const UNDESIRABLE = -2.25
const UNLIKELY_GAP = 0.3
/**
 * Photographs with less focus are undesirable. One without any texture counts as this, and so loses to all that show
 * something.
 */
const OUT_OF_FOCUS = 0.12
const FOCUS = 3
/**
 * What a photograph loses for each stop by which it is exposed worse than the best one of its scene. A third of a stop
 * counts as equal.
 */
const STOP = 0.3
const EQUAL_LIGHT = 0.3
/** How many bits of tones a photograph loses with each stop. */
const TONES_A_STOP = 1 / 2.2

/** Returns the focus in whole numbers from 1 to 10, since filters look for equal ones. */
export const focusScore = (focus: number): number => Math.min(10, Math.max(1, Math.round((10 * (focus - 0.1)) / 0.7)))

/** Compares the images of a scene with each other: sharp, well exposed faces with open eyes win. */
export function rankScene(scene: Found[], closedEyesPenalty = 1): Map<string, Omit<SceneVerdict, 'scene'>> {
  const seen = scene.map(({ id, findings }) => {
    const faces = findings.faces.filter(face => !face.background)
    const found = focusOfFaces(faces) ?? findings.focus
    const closedEyes = faces.reduce((sum, face) => sum + closedEyesOf(face), 0) / (faces.length || 1)
    return { id, found, hasFaces: faces.length > 0, focus: found ?? OUT_OF_FOCUS, closedEyes, ...offOf(findings) }
  })
  // Exposure counts only compared with the rest of the scene: a dance in the dark has nothing but dark photographs.
  const leastOff = new Map<string, number>()
  for (const { by, off } of seen) leastOff.set(by, Math.min(off, leastOff.get(by) ?? off))
  const judged = seen.map(image => {
    const off = image.off - leastOff.get(image.by)!
    return { ...image, badLight: STOP * Math.max(0, off - EQUAL_LIGHT) }
  })
  const bestFocus = Math.max(...judged.map(image => image.focus))
  // A little less focus than the best one's counts as equal.
  const scoreOf = ({ focus, closedEyes, badLight }: (typeof judged)[number]) =>
    FOCUS * Math.min(focus, bestFocus - 0.05) +
    focus / 10 -
    closedEyes * closedEyesPenalty -
    badLight -
    (focus < OUT_OF_FOCUS ? 3 : 0)
  const ranked = judged
    .map(image => ({ ...image, score: scoreOf(image) }))
    .sort((a, b) => Number(b.hasFaces) - Number(a.hasFaces) || b.score - a.score)
  const best = Math.max(...ranked.map(image => image.score))
  const withFaces = ranked.filter(image => image.hasFaces).length
  // The page ranks scenes without faces by sharpness alone. So the sharpness follows our score, or the page would
  // choose another best one. But something is always the sharpest: if no photograph is any good, the page gets the
  // scores instead.
  const isHopeless = !withFaces && best <= 0

  return new Map(
    ranked.map((image, rank) => {
      const { id, found, hasFaces, score } = image
      const assessment = hasFaces || isHopeless ? score - UNDESIRABLE : null
      return [
        id,
        {
          rank,
          score,
          result: score < UNDESIRABLE ? 'undesirable' : best - score > UNLIKELY_GAP ? 'unlikely' : 'potential',
          focusScore: found === null ? null : focusScore(found),
          context: hasFaces ? 'first' : 'unknown',
          relativeSharpness: withFaces || isHopeless ? null : Math.max(0, score / best),
          red: assessment,
          grey: assessment,
          ranking: withFaces === ranked.length || isHopeless ? score : null,
        },
      ]
    }),
  )
}

/**
 * Returns how much a photographer minds the eyes of a face, from 0 to 1. Eyes that cannot be seen are a little worse
 * than open ones.
 */
function closedEyesOf({ closed, eyes, laughs }: FaceFindings): number {
  if (closed === null) return 0.15
  if (laughs && closed < 1) return closed / 4
  return eyes === 'looking down' ? closed / 2 : closed
}

/** Returns the focus of the faces that matter most: guests may be out of focus behind a sharp bride. */
function focusOfFaces(faces: FaceFindings[]): number | null {
  let [sum, weights] = [0, 0]
  for (const { focus, main } of faces) {
    sum += main ** 2 * focus
    weights += main ** 2
  }
  return weights ? sum / weights : null
}

/**
 * Returns by how many stops a photograph is badly exposed, and how that was measured: only photographs measured in the
 * same way can be compared.
 */
function offOf({ light, tones, faces }: Found['findings']): { by: string; off: number } {
  if (faces.some(face => face.main > 0)) return { by: 'light', off: Math.abs(light) }
  return { by: 'tones', off: -tones / TONES_A_STOP }
}
