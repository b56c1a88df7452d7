import { firstPassPlusClassOrder } from '../../assessments/model/classes.ts'
import {
  effectiveFirstPassPlusAssessment,
  type HighlightSets,
  noShootHighlights,
  topTierAssessmentType,
} from '../../assessments/model/highlights.ts'
import type { Stacks } from '../../assessments/model/stacks.ts'
import type { FocusScoreMode } from '../../images/model/filter.ts'
import { type Asset, colorLabels, type FirstPassResult } from '../../images/model/image.ts'
import { FirstPassPlusAssessmentType as Class, type FirstPassPlusAssessmentType } from '../../images/model/verdict.ts'

export interface ValueCount<Value> {
  value: Value
  count: number
}

/** A kind of value that images are counted by; what is not among the values is not counted. */
export interface CountedKind<Value> {
  values: readonly Value[]
  read: (image: Asset) => unknown
}
const kind = <Value>(values: readonly Value[], read: (image: Asset) => unknown): CountedKind<Value> => ({
  values,
  read,
})

export const ratingKind = kind([null, 1, 2, 3, 4, 5] as const, image => image.rating || null)
export const tagKind = kind(['untagged', 'tagged', 'rejected'] as const, image => image.tag)
export const colorKind = kind([null, ...colorLabels] as const, image => image.color)
export const firstPassResultKind = kind<FirstPassResult | 'none'>(
  ['none', 'potential', 'unlikely', 'undesirable'],
  image => image.firstPassResult ?? 'none',
)
export type CountedClass = FirstPassPlusAssessmentType | 'none'
const allClasses: readonly CountedClass[] = ['none', ...firstPassPlusClassOrder]
export const firstPassPlusKind = (highlights: HighlightSets) =>
  kind(allClasses, image => effectiveFirstPassPlusAssessment(image, highlights) ?? 'none')

/** The number of a value among those of its kind, -1 for one that is not counted. */
export function codeOf({ values, read }: CountedKind<unknown>, image: Asset): number {
  return values.indexOf(read(image))
}

export function countImages<Value>(counted: CountedKind<Value>, images: Iterable<Asset>): ValueCount<Value>[] {
  const counts = new Map<unknown, number>()
  for (const image of images) counts.set(counted.read(image), (counts.get(counted.read(image)) ?? 0) + 1)
  return counted.values.map(value => ({ value, count: counts.get(value) ?? 0 }))
}
export const countRatings = (images: Iterable<Asset>) => countImages(ratingKind, images)
export const countTags = (images: Iterable<Asset>) => countImages(tagKind, images)
export const countColors = (images: Iterable<Asset>) => countImages(colorKind, images)
export const countFirstPassResults = (images: Iterable<Asset>) => countImages(firstPassResultKind, images)
export const countFirstPassPlusAssessments = (
  images: Iterable<Asset>,
  highlights = noShootHighlights,
  highlightsMode = false,
) => listedClasses(countImages(firstPassPlusKind(highlights), images), highlightsMode)

/** Menus list the top class always, and the other one that can stand at the top only where it means something. */
export function listedClasses(counts: readonly ValueCount<CountedClass>[], highlightsMode: boolean) {
  const top = topTierAssessmentType(highlightsMode)
  return counts.filter(
    ({ value, count }) =>
      value === top || (value === Class.best ? !highlightsMode : value !== Class.shootHighlight || count > 0),
  )
}

/** Counts by code over the whole project; a stack counts once for each distinct value among its images. */
export function countCodes(codes: Int8Array, size: number, stacks: Stacks | null): Uint32Array {
  const counts = new Uint32Array(size)
  const ofStack = new Uint32Array(stacks?.count ?? 0)
  for (let place = 0; place < codes.length; place++) {
    const code = codes[place]!
    const stack = stacks ? stacks.of[place]! : -1
    if (code < 0) continue
    if (stack < 0) counts[code]!++
    else ofStack[stack]! |= 1 << code
  }
  for (const values of ofStack) for (let code = 0; code < size; code++) if (values & (1 << code)) counts[code]!++
  return counts
}

// ------------------------------------------------------------------------------------------- focus scores

export type FocusScoreCounts = Record<number | 'no-score' | 'all', number>

/** How many images each score of the focus menu would show, by its mode; a stack counts once when any image matches. */
export function countFocusScores(scores: Int8Array, stacks: Stacks | null, mode: FocusScoreMode): FocusScoreCounts {
  // an image or stack has a set of scores, held as bits; bit 0 stands for none
  const units = new Uint32Array(1 << 11)
  const ofStack = new Uint32Array(stacks?.count ?? 0)
  for (let place = 0; place < scores.length; place++) {
    const stack = stacks ? stacks.of[place]! : -1
    if (stack < 0) units[1 << scores[place]!]!++
    else ofStack[stack]! |= 1 << scores[place]!
  }
  for (const unit of ofStack) units[unit]!++
  const matching = (wanted: number) => units.reduce((sum, count, unit) => (unit & wanted ? sum + count : sum), 0)

  const any = 0b111_1111_1110
  const counts: FocusScoreCounts = { 'no-score': matching(1), all: matching(any) }
  for (let score = 1; score <= 10; score++) {
    const exact = 1 << score
    const below = any & (exact * 2 - 1)
    const above = any & ~(exact - 1)
    counts[score] = matching(mode === 'filter-exact' ? exact : mode === 'filter-below' ? below : above)
  }
  return counts
}
