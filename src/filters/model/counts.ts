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

/** A property by which images are counted. Only the listed values count. */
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

/** Returns the index of the image's value, or -1 if that value is not counted. */
export function codeOf({ values, read }: CountedKind<unknown>, image: Asset): number {
  return values.indexOf(read(image))
}

function countImages<Value>(counted: CountedKind<Value>, images: Iterable<Asset>): ValueCount<Value>[] {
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

/**
 * Filters the classes for menus. The top class is always listed. The best class and the highlights are left out where
 * they mean nothing.
 */
export function listedClasses(counts: readonly ValueCount<CountedClass>[], highlightsMode: boolean) {
  const top = topTierAssessmentType(highlightsMode)
  return counts.filter(
    ({ value, count }) =>
      value === top || (value === Class.best ? !highlightsMode : value !== Class.shootHighlight || count > 0),
  )
}

/** Counts each code in the whole project. A stack counts once for each distinct value of its images. */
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

type FocusScoreCounts = Record<number | 'no-score' | 'all', number>

/**
 * Counts how many images each score in the focus menu would show in the current mode. A stack counts once if any of its
 * images matches.
 */
export function countFocusScores(scores: Int8Array, stacks: Stacks | null, mode: FocusScoreMode): FocusScoreCounts {
  // the scores of an image or a stack are stored as bits; bit 0 means that it has none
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
