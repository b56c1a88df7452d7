import type { SceneVerdict } from '../types.ts'
import type { Found } from './types.ts'

const UNDESIRABLE = -2.25
const UNLIKELY_GAP = 0.3
/** What has less is undesirable. Pictures without any texture count as this: they lose to all that show something. */
const OUT_OF_FOCUS = 0.12
const FOCUS = 3
/** What each stop costs by which a frame is worse exposed than the best one of its scene; a third of one counts as equal. */
const STOP = 0.3
const EQUAL_LIGHT = 0.3

/** 1 to 10, whole numbers, since filters look for equal ones; null where nothing can be judged. */
export const focusScore = (focus: number | null): number | null =>
  focus === null ? null : Math.min(10, Math.max(1, Math.round((10 * (focus - 0.1)) / 0.7)))

/** Judges the images of a scene by each other: sharp, well exposed faces with open eyes win. */
export function rankScene(scene: Found[], closedEyesPenalty = 1): Map<string, Omit<SceneVerdict, 'scene'>> {
  const seen = scene.map(({ id, findings }) => {
    const faces = findings.faces.filter(face => !face.background)
    const focuses = faces.flatMap(face => face.focus ?? [])
    const found = focuses.length ? mean(focuses) : findings.focus
    const closedEyes = faces.length ? faces.filter(face => (face.closed ?? 0) > 0.5).length / faces.length : 0
    const off = findings.light === undefined ? undefined : Math.abs(findings.light)
    return { id, found, hasFaces: faces.length > 0, focus: found ?? OUT_OF_FOCUS, closedEyes, off }
  })
  // Beside each other only: a dance in the dark has nothing but dark photographs.
  const leastOff = (hasFaces: boolean) =>
    seen.reduce((least, image) => (image.hasFaces === hasFaces ? Math.min(least, image.off ?? least) : least), 99)
  const least = { withFaces: leastOff(true), without: leastOff(false) }
  const judged = seen.map(image => {
    const off = image.off === undefined ? 0 : image.off - (image.hasFaces ? least.withFaces : least.without)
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
  // Pages rank scenes without faces by this alone.
  const sharpnessOf = ({ focus, badLight }: (typeof judged)[number]) => Math.max(0, focus - badLight / FOCUS)
  const bestSharpness = Math.max(...judged.map(sharpnessOf)) || 1

  return new Map(
    ranked.map((image, rank) => {
      const { id, found, hasFaces, score } = image
      const assessment = hasFaces ? score - UNDESIRABLE : null
      return [
        id,
        {
          rank,
          score,
          result: score < UNDESIRABLE ? 'undesirable' : best - score > UNLIKELY_GAP ? 'unlikely' : 'potential',
          focusScore: focusScore(found),
          context: hasFaces ? 'first' : 'unknown',
          relativeSharpness: withFaces ? null : sharpnessOf(image) / bestSharpness,
          red: assessment,
          grey: assessment,
          ranking: withFaces === ranked.length ? score : null,
        },
      ]
    }),
  )
}

const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length
