import { AssessmentColorType } from '../../preferences/model/preferences.ts'
import type { EyeAssessment, FocusAssessment } from './faceAssessments.ts'

/**
 * A scheme of colours for eyes and focus. The colour depends on the score, or on the engine's class if there is one.
 */
export interface AssessmentColorScheme {
  type: AssessmentColorType
  /** The segments of the bar that shows the scheme, with widths in percent. Empty if the bar shows a gradient. */
  indicators: readonly { width: number; color: string }[]
  /** Returns the colour for a score from 0 to 1. */
  valueToColor(score: number): string
  mapColor(scoreClass: string): string | undefined
}

const palette = {
  clear: '#E0E0E0',
  green: '#29A30A',
  lightGreen: '#86CD12',
  orange: '#F98419',
  red: '#E42F2C',
  yellow: '#EFD915',
  lightYellow: '#F0C915',
}
/** The colour "clear" where it is drawn on a photograph. */
export const translucentClear = 'rgba(255, 255, 255, 0.5)'
/** Makes the translucent colour stronger where it has to stand out more. */
export const strongerPillColour = (color: string) => (color === translucentClear ? 'rgba(255, 255, 255, 0.7)' : color)

interface Band {
  /** The width of the band, in elevenths of the bar. */
  units: number
  color: string
  below: number
}
const band = (units: number, color: keyof typeof palette, below = Number.POSITIVE_INFINITY): Band => ({
  units,
  color: palette[color],
  below,
})

const manyColours = scheme(AssessmentColorType.redOrangeYellowLightGreenGreen, [
  band(2, 'red', 0.15),
  band(1, 'orange', 0.25),
  band(3, 'yellow', 0.53),
  band(2, 'lightGreen', 0.75),
  band(3, 'green'),
])

/** The schemes in the order in which menus list them. */
export const assessmentColorSchemes: Record<AssessmentColorType, AssessmentColorScheme> = {
  [AssessmentColorType.redYellowClear]: scheme(AssessmentColorType.redYellowClear, [
    band(3, 'red', 0.25),
    band(3, 'yellow', 0.53),
    band(5, 'clear'),
  ]),
  [AssessmentColorType.redYellowGreen]: scheme(AssessmentColorType.redYellowGreen, [
    band(3, 'red', 0.25),
    band(3, 'yellow', 0.53),
    band(5, 'lightGreen'),
  ]),
  [AssessmentColorType.redOrangeYellowClear]: scheme(AssessmentColorType.redOrangeYellowClear, [
    band(2, 'red', 0.15),
    band(1, 'orange', 0.25),
    band(3, 'yellow', 0.53),
    band(5, 'clear'),
  ]),
  [AssessmentColorType.redOrangeYellowLightGreenGreen]: manyColours,
  [AssessmentColorType.totalGradient]: {
    type: AssessmentColorType.totalGradient,
    indicators: [],
    valueToColor: gradientColor,
    mapColor: manyColours.mapColor,
  },
}

function scheme(type: AssessmentColorType, bands: readonly Band[]): AssessmentColorScheme {
  const good = bands[bands.findIndex(({ color }) => color === palette.yellow) + 1]!.color
  const classes = new Map([
    ['score_red', palette.red],
    ['score_orange', palette.yellow],
    ['score_yellow', good],
    ['score_green', good],
    ['score_dark_green', bands.at(-1)!.color],
  ])
  return {
    type,
    indicators: bands.map(({ units, color }) => ({ width: (units * 100) / 11, color })),
    valueToColor(score) {
      const { color } = bands.find(({ below }) => score < below)!
      return color === palette.clear ? translucentClear : color
    },
    mapColor: scoreClass => classes.get(scoreClass),
  }
}

interface Assessed {
  eyes?: Pick<EyeAssessment, 'score' | 'colorScore'>
  focus?: Pick<FocusAssessment, 'colorScore'>
}

/**
 * Returns the colours of a face. The engine's own class takes precedence over the score. Parts that have not been
 * assessed have no colour.
 */
export function getAssessmentColors(type: AssessmentColorType, { eyes, focus }: Assessed) {
  const { mapColor, valueToColor } = assessmentColorSchemes[type]
  return {
    focusHex: focus && valueToColor(focus.colorScore),
    eyesHex: eyes && (mapColor(eyes.colorScore ?? '') ?? valueToColor(eyes.score)),
  }
}

const stops = [
  { color: palette.red, score: 0, middle: 0.07 },
  { color: palette.orange, score: 0.195, middle: 0.195 },
  { color: palette.lightYellow, score: 0.32, middle: 0.32 },
  { color: palette.yellow, score: 0.385, middle: 0.385 },
  { color: palette.lightGreen, score: 0.635, middle: 0.635 },
  { color: palette.green, score: 1, middle: 0.875 },
]

/** The gradient for the bar that shows the scheme. */
export const assessmentGradient = `linear-gradient(to left, ${stops
  .toReversed()
  .map(({ color, middle }) => `${color} ${Number((100 * (1 - middle)).toFixed(1))}%`)
  .join(', ')})`

function gradientColor(score: number): string {
  const value = Math.min(1, Math.max(0, score))
  const above = stops.findIndex(stop => stop.score >= value)
  const next = stops[above]!
  const last = stops[above - 1] ?? next
  const share = next === last ? 1 : (value - last.score) / (next.score - last.score)
  const channels = [1, 3, 5].map(at =>
    Math.floor(channel(last.color, at) * (1 - share) + channel(next.color, at) * share),
  )
  return `rgb(${channels.join(',')})`
}

const channel = (color: string, at: number) => Number.parseInt(color.slice(at, at + 2), 16)
