import type { FaceAttributes } from '../../../platform/engine/contract.ts'
import type { PlainMessageId } from '../../ui/locales/messages.ts'

export interface EyeAssessment {
  /** From 0 to 1. */
  score: number
  description?: string
  /** The engine's own text, icon and colour class, if it sends any. */
  descriptionKey?: string
  iconKey?: string
  colorScore?: string
}
export interface FocusAssessment {
  /** From 0 to 10. */
  userFacingScore: number
  /** From 0 to 1. */
  colorScore: number
  description: string
}
/** The probability of each class. */
type Classes = Readonly<Record<string, number>>

const eyeClasses: Record<string, { weight: number; description: string }> = {
  closed_eye: { weight: 0, description: 'Eyes Closed' },
  covered_eye: { weight: 0.5, description: 'Eyes Covered' },
  glasses: { weight: 1, description: 'Glasses' },
  looking_down: { weight: 0, description: 'Looking Down / Posing' },
  mid_blink: { weight: -0.5, description: 'Mid Blink' },
  open_eye: { weight: 1, description: 'Eyes Fully Open' },
  partially_open_eye: { weight: 0.5, description: 'Eyes Partially Open' },
  not_in_view: { weight: 1, description: 'Eyes Obscured' },
}
/** In these cases, closed eyes are no fault, and open ones no advantage. */
const fixedScores: Record<string, number | undefined> = {
  'Looking Down / Posing': 0.8,
  'Kissing + Eyes Fully Open': 0.5,
  'Kissing + Eyes Closed': 0.85,
  'Kissing + Eyes Mostly Open': 0.5,
  'Kissing + Eyes Covered': 0.55,
  Kissing: 0.85,
}

export function assessEyes(
  { description, eye_icon, eye_icon_color }: Pick<FaceAttributes, 'description' | 'eye_icon' | 'eye_icon_color'>,
  eyes: Classes,
  { mouth, lookingDown }: { mouth?: Classes; lookingDown?: number },
): EyeAssessment {
  const classes = { ...eyes, looking_down: lookingDown ?? 0 }
  return {
    ...scoreEyeAssessment(classes, !!mouth && topClass(mouth) === 'kissing'),
    descriptionKey: description && eyeDescriptionKeys.get(description),
    iconKey: eye_icon && eyeIconKeys.get(eye_icon),
    colorScore: eye_icon_color && eyeIconColorClasses[eye_icon_color],
  }
}

export function scoreEyeAssessment(classes: Classes, isKissing: boolean): Pick<EyeAssessment, 'score' | 'description'> {
  const weighted = Object.entries(classes).reduce(
    (sum, [name, value]) => sum + value * (eyeClasses[name]?.weight ?? 0),
    0,
  )
  const description = describeEyes(topClass(classes), weighted, isKissing)
  return { score: Math.max(0, fixedScores[description ?? ''] ?? weighted), description }
}

/** Returns the most likely class, or the first one if several are equal. */
function topClass(classes: Classes): string | undefined {
  const values = Object.values(classes).filter(value => typeof value === 'number')
  return Object.keys(classes).find(name => classes[name] === Math.max(...values))
}

function describeEyes(top = '', weighted: number, isKissing: boolean): string | undefined {
  const plain = eyeClasses[top]?.description
  if (top === 'partially_open_eye') {
    const openness = weighted < 0.25 ? 'Barely' : weighted < 0.6 ? 'Partially' : 'Mostly'
    return `${isKissing ? 'Kissing + ' : ''}Eyes ${openness} Open`
  }
  if (!isKissing) return plain
  if (top === 'looking_down' || top === 'glasses') return 'Kissing'
  return ['open_eye', 'closed_eye', 'covered_eye'].includes(top) ? `Kissing + ${plain}` : plain
}

const focusDescriptions = [
  { above: 9, description: 'Perfect Focus', text: 'assessments.focus.perfect' },
  { above: 7, description: 'Great Focus', text: 'assessments.focus.great' },
  { above: 5, description: 'Good Focus', text: 'assessments.focus.good' },
  { above: 3, description: 'Soft Focus', text: 'assessments.focus.soft' },
  { above: 2, description: 'Very Soft Focus', text: 'assessments.focus.verySoft' },
  { above: 1, description: 'Poor Focus', text: 'assessments.focus.poor' },
  { above: Number.NEGATIVE_INFINITY, description: 'Out of Focus', text: 'assessments.focus.out' },
] as const

export const assessFocus = (score: number): FocusAssessment => ({
  userFacingScore: score,
  colorScore: score / 10,
  description: focusDescriptions.find(({ above }) => score > above)?.description ?? 'Out of Focus',
})

// ------------------------------------------------------------------------------------------- the engine's words

const eyeIconColorClasses: Record<string, string | undefined> = {
  DarkGreen: 'score_dark_green',
  Green: 'score_green',
  Yellow: 'score_yellow',
  Orange: 'score_orange',
  Red: 'score_red',
}

const keyOf = (label: string) =>
  label
    .toLowerCase()
    .replace('(probably ok)', 'ok for context')
    .replace(/[+/()]/g, '')
    .trim()
    .replace(/\s+/g, '_')

const alone = ['Eyes Closed (Probably OK)', 'Posing / Looking Down', 'Close', 'Very Close', 'Facing Away From Camera']
const eyesOf = (mood: string, states: string) => states.split(', ').map(state => mood + state)
const inGroups = eyesOf(
  '',
  'Eyes Obscured, Glasses, Eyes Fully Open, Eyes Mostly Open, Eyes Partially Open, Eyes Barely Open, Eyes Closed, Mid Blink, Appears Open, Appears Closed',
)
const withMoods =
  'Glasses, Eyes Mostly Open, Eyes Partially Open, Eyes Barely Open, Eyes Closed, Appears Open, Appears Closed'
const eyeDescriptionKeys = new Map(
  [
    ...alone,
    ...inGroups.flatMap(label => [label, `${label} (Group Photo)`, `${label} (Candid Group)`]),
    ...eyesOf('Smiling + ', `${withMoods}, Eyes Open`),
    ...eyesOf('Laughing + ', `${withMoods}, Eyes Fully Open, Mid Blink`),
    ...eyesOf('Kissing + ', `${withMoods}, Eyes Fully Open, Mid Blink`),
    'Kissing',
  ].map(label => [label, keyOf(label)]),
)

const eyeIconKeys = new Map(
  [
    ...eyesOf(
      '',
      'Eyes Barely Open, Eyes Closed, Eyes Fully Open, Eyes Mostly Open, Eyes Obscured, Eyes Partially Open',
    ),
    ...eyesOf('', 'Facing Away From Camera, Glasses, Mid Blink, Posing / Looking Down, Very Close'),
    ...eyesOf('', 'Side Eye Open, Side Eye Closed, Kissing + Eyes Closed, Kissing + Eyes Open'),
    ...eyesOf('', 'Smiling + Eyes Closed, Smiling + Eyes Open'),
    'Smiling / Laughing (Eyes Closed)',
    'Smiling / Laughing (Eyes Open)',
  ].map(label => [label, keyOf(label)]),
)

// ------------------------------------------------------------------------------------- texts in the photographer's
// language

/** Returns nothing for the few descriptions without a translation: these are shown as they are. */
export function eyeTextId({ descriptionKey, description = '' }: EyeAssessment): PlainMessageId | undefined {
  const key = descriptionKey ?? eyeDescriptionKeys.get(sameAs[description] ?? description)
  return key === undefined
    ? undefined
    : (`assessments.eye.${key.replace(/_(.)/g, (_, next) => next.toUpperCase())}` as PlainMessageId)
}
const sameAs: Record<string, string | undefined> = { 'Looking Down / Posing': 'Posing / Looking Down' }

export const focusTextId = ({ description }: FocusAssessment): PlainMessageId | undefined =>
  focusDescriptions.find(known => known.description === description)?.text
