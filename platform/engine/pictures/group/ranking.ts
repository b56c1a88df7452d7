import type { SceneVerdict } from '../types.ts'
import type { Found } from './types.ts'

const UNDESIRABLE = -2.25
const UNLIKELY_GAP = 0.3
const OUT_OF_FOCUS = 0.12
/** Stands in for the focus of pictures without any texture. */
const UNKNOWN_FOCUS = 0.3

/** 1 to 10, whole numbers, since filters look for equal ones; null where nothing can be judged. */
export const focusScore = (focus: number | null): number | null =>
  focus === null ? null : Math.min(10, Math.max(1, Math.round((10 * (focus - 0.1)) / 0.7)))

/** Judges the images of a scene by each other: sharp faces with open eyes win. */
export function rankScene(scene: Found[], closedEyesPenalty = 1): Map<string, Omit<SceneVerdict, 'scene'>> {
  const judged = scene.map(({ id, findings }) => {
    const faces = findings.faces.filter(face => !face.background)
    const focuses = faces.flatMap(face => face.focus ?? [])
    const found = focuses.length ? mean(focuses) : findings.focus
    const focus = found ?? UNKNOWN_FOCUS
    const closedEyes = faces.length ? faces.filter(face => (face.closed ?? 0) > 0.5).length / faces.length : 0
    return { id, found, hasFaces: faces.length > 0, focus, closedEyes }
  })
  const bestFocus = Math.max(...judged.map(image => image.focus))
  // A little less focus than the best one's counts as equal.
  const scoreOf = ({ focus, closedEyes }: (typeof judged)[number]) =>
    3 * Math.min(focus, bestFocus - 0.05) + focus / 10 - closedEyes * closedEyesPenalty - (focus < OUT_OF_FOCUS ? 3 : 0)
  const ranked = judged
    .map(image => ({ ...image, score: scoreOf(image) }))
    .sort((a, b) => Number(b.hasFaces) - Number(a.hasFaces) || b.score - a.score)
  const best = Math.max(...ranked.map(image => image.score))
  const withFaces = ranked.filter(image => image.hasFaces).length

  return new Map(
    ranked.map(({ id, found, hasFaces, focus, score }, rank) => {
      const assessment = hasFaces ? score - UNDESIRABLE : null
      return [
        id,
        {
          rank,
          score,
          result: score < UNDESIRABLE ? 'undesirable' : best - score > UNLIKELY_GAP ? 'unlikely' : 'potential',
          focusScore: focusScore(found),
          context: hasFaces ? 'first' : 'unknown',
          relativeSharpness: withFaces ? null : focus / bestFocus,
          red: assessment,
          grey: assessment,
          ranking: withFaces === ranked.length ? score : null,
        },
      ]
    }),
  )
}

const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length
