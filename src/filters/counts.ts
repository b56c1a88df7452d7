/*
 * Counts how many images have each value that a filter can offer. For filters with a fixed list of
 * values, `counter` turns the images into a column of small codes and tallies these together with
 * the stacks. Cameras, dates and lenses have no fixed list, so their images are put into numbered
 * groups, which `countNames` tallies. The memoized steps sit at module level and are shared by all
 * callers, so a result keeps its identity while its inputs stay the same.
 */
import { noShootHighlights } from '../assessments/model/highlights.ts'
import type { Stacks } from '../assessments/model/stacks.ts'
import { selectShootHighlightSets } from '../assessments/select/highlights.ts'
import { selectStacks } from '../assessments/select/stacks.ts'
import { type Groups, groupColumn, numberColumn } from '../core/columns.ts'

import { memoize } from '../core/memoize.ts'
import type { RootState } from '../core/store.ts'
import { type Filter, type FilterType, parseFocusScoreFilter } from '../images/model/filter.ts'
import type { Asset } from '../images/model/image.ts'
import { selectImagesById } from '../images/select.ts'
import {
  type CountedClass,
  type CountedKind,
  codeOf,
  colorKind,
  countCodes,
  countFocusScores,
  firstPassPlusKind,
  firstPassResultKind,
  listedClasses,
  ratingKind,
  tagKind,
  type ValueCount,
} from './model/counts.ts'
import { byDate, dateTextOf } from './model/dates.ts'
import { selectStackedPlaces } from './select.ts'

// Counts cover the whole project, regardless of filters. A collapsed stack counts once for each distinct value.

function counter<Value, A>(kindOf: (argument: A) => CountedKind<Value>) {
  // Some kinds are built anew by `kindOf`. Without this memo, each call would pass a different
  // object to the column and the tally, and both would be computed again.
  const kind = memoize(kindOf)
  const codes = numberColumn<Asset, CountedKind<Value>, Int8Array>(Int8Array, (image, kind) => codeOf(kind, image))
  // A code is an index into `kind.values`, so the count at position `code` belongs to the value at
  // the same position. Reordering the values is harmless as long as codes and counts come from the
  // same kind.
  const counts = memoize((kind: CountedKind<Value>, codes: Int8Array, stacks: Stacks | null): ValueCount<Value>[] => {
    const counts = countCodes(codes, kind.values.length, stacks)
    return kind.values.map((value, code) => ({ value, count: counts[code]! }))
  })
  return (state: RootState, argument: A) =>
    counts(kind(argument), codes(selectImagesById(state), kind(argument)), selectStacks(state))
}

/**
 * These kinds depend on nothing, so the argument is a constant `null` that never invalidates the
 * memo.
 */
const ratings = counter((_: null) => ratingKind)
const tags = counter((_: null) => tagKind)
const colors = counter((_: null) => colorKind)
const results = counter((_: null) => firstPassResultKind)
const classes = counter(firstPassPlusKind)
/**
 * A second counter of the same kind. With a shared one, the promoted and the raw highlights would
 * take turns as its argument and push each other's column out of the memory.
 */
const rawClasses = counter(firstPassPlusKind)

export const selectRatingCounts = (state: RootState) => ratings(state, null)
export const selectTagCounts = (state: RootState) => tags(state, null)
export const selectColorCounts = (state: RootState) => colors(state, null)
export const selectFirstPassResultCounts = (state: RootState) => results(state, null)

const listed = memoize(listedClasses)
/**
 * Separate from `listed` for the same reason: its input is a different list of counts.
 */
const listedRaw = memoize(listedClasses)
export const selectFirstPassPlusCounts = (state: RootState, highlightsMode = false): ValueCount<CountedClass>[] =>
  listed(classes(state, selectShootHighlightSets(state)), highlightsMode)
/** Counts the classes as ranked, before highlights are promoted. */
export const selectRawFirstPassPlusCounts = (state: RootState): ValueCount<CountedClass>[] =>
  listedRaw(rawClasses(state, noShootHighlights), false)

/**
 * `isNone` marks the value that stands for "nothing set". With counts of 4 for `null` and 0 for
 * each rating, the project has no ratings.
 */
const hasCount = (counts: readonly ValueCount<unknown>[], isNone: (value: unknown) => boolean) =>
  counts.some(({ value, count }) => !isNone(value) && count > 0)
export const selectHasRatings = (state: RootState) => hasCount(selectRatingCounts(state), value => value === null)
export const selectHasTags = (state: RootState) => hasCount(selectTagCounts(state), value => value === 'untagged')
export const selectHasColorLabels = (state: RootState) => hasCount(selectColorCounts(state), value => value === null)

/**
 * The only listed value is `true`, so the result has exactly one entry, and reading `[0]` below
 * cannot miss.
 */
const assessed = counter((_: 'result') => ({
  values: [true],
  read: (image: Asset) => !!image.firstPassResult,
}))
const assessedPlus = counter((_: 'class') => ({
  values: [true],
  read: (image: Asset) => !!image.firstPassPlusResult?.assessmentType,
}))
export const selectFirstPassAssessedCount = (state: RootState): number => assessed(state, 'result')[0]!.count
export const selectFirstPassPlusAssessedCount = (state: RootState): number => assessedPlus(state, 'class')[0]!.count

/**
 * Keeps the object the same while all five lists are the same. A new object on each call would
 * look like a change to readers that compare by identity.
 */
const allCounts = memoize(
  (
    ratings: ReturnType<typeof selectRatingCounts>,
    colors: ReturnType<typeof selectColorCounts>,
    tags: ReturnType<typeof selectTagCounts>,
    results: ReturnType<typeof selectFirstPassResultCounts>,
    classes: ReturnType<typeof selectFirstPassPlusCounts>,
  ) => ({
    SHOW_BY_RATING: ratings,
    SHOW_BY_COLOR: colors,
    SHOW_BY_TAG: tags,
    SHOW_BY_FIRST_PASS_RESULT: results,
    SHOW_BY_FIRST_PASS_PLUS: classes,
  }),
)
export const selectFilterValueCounts = (state: RootState, highlightsMode = false) =>
  allCounts(
    selectRatingCounts(state),
    selectColorCounts(state),
    selectTagCounts(state),
    selectFirstPassResultCounts(state),
    selectFirstPassPlusCounts(state, highlightsMode),
  )

const everyProject: readonly FilterType[] = ['SHOW_BY_FIRST_PASS_RESULT', 'SHOW_BY_FOCUS_SCORE', 'SHOW_BY_PERSON']
/** Returns the types of filters that are useful for what the project contains. */
export const selectToolbarFilterTypes = (state: RootState): readonly FilterType[] =>
  toolbarTypes(selectHasRatings(state), selectHasTags(state), selectHasColorLabels(state))
/**
 * Takes booleans instead of counts, so the array stays the same when, for example, the number of
 * rated images goes from 3 to 4.
 */
const toolbarTypes = memoize((ratings: boolean, tags: boolean, colors: boolean): FilterType[] => [
  ...everyProject,
  ...(ratings ? (['SHOW_BY_RATING'] as const) : []),
  ...(tags ? (['SHOW_BY_TAG'] as const) : []),
  ...(colors ? (['SHOW_BY_COLOR'] as const) : []),
])

// ------------------------------------------------------------------------------------------- focus scores

const focusScores = numberColumn<Asset, undefined, Int8Array>(Int8Array, image => image.focusScore ?? 0)
const focusCounts = memoize((scores: Int8Array, stacks: Stacks | null, filter: Filter | undefined) => {
  // Without a filter the list of values is empty and the mode falls back to `filter-above`. The
  // mode changes the meaning of each count: for a single image with score 9, choice 6 counts 1 in
  // this mode but 0 in exact mode.
  const { mode = 'filter-above' } = parseFocusScoreFilter(filter?.param ?? [])
  const counts = countFocusScores(scores, stacks, mode)
  return { counts, noFocusScoresFound: counts.all === 0, noFocusScoresCount: counts['no-score'] }
})
export const selectFocusScoreCounts = (state: RootState) =>
  focusCounts(
    focusScores(selectImagesById(state), undefined),
    selectStacks(state),
    state.images.filters.SHOW_BY_FOCUS_SCORE,
  )

// ------------------------------------------------------------------------------------------- cameras, dates and lenses

interface CameraGroup {
  /**
   * Empty if the first image with this serial number has no model.
   */
  model: string
  serial: string
  count: number
}

/** Counts how many of the given images have each name, in the order in which the names first appear. */
function countNames(places: Uint32Array, { of, names }: Groups): { name: string; first: number; count: number }[] {
  // A `Map` keeps the order of insertion, which gives the order of first appearance. `first` keeps
  // the place of that image, so that a caller can look up its other properties.
  const counts = new Map<number, { name: string; first: number; count: number }>()
  for (const place of places) {
    const group = of[place]!
    const known = counts.get(group)
    // A negative group means that the image has no such name. It is never added to the map, so
    // these images are left out of the result.
    if (known) known.count++
    else if (group >= 0) counts.set(group, { name: names[group]!, first: place, count: 1 })
  }
  return [...counts.values()]
}

const serials = groupColumn((image: Asset, _: undefined) => image.cameraSerial)
const models = groupColumn((image: Asset, _: undefined) => image.cameraModel)
const lenses = groupColumn((image: Asset, _: undefined) => image.cameraLens)
const dates = groupColumn((image: Asset, _: undefined) => dateTextOf(image.captureTimestamp))

/**
 * Groups by serial number alone and takes the model from the first image of each group. Two bodies
 * of the same model therefore stay apart, and images without a serial group do not appear.
 */
const cameras = () =>
  memoize((places: Uint32Array, serials: Groups, models: Groups): CameraGroup[] =>
    countNames(places, serials).map(({ name, first, count }) => ({
      model: models.names[models.of[first]!] ?? '',
      serial: name,
      count,
    })),
  )
const camerasOf = (state: RootState, group: ReturnType<typeof cameras>, places: Uint32Array) => {
  const images = selectImagesById(state)
  return group(places, serials(images, undefined), models(images, undefined))
}
const stackedCameras = cameras()
export const selectCameraGroups = (state: RootState) => camerasOf(state, stackedCameras, selectStackedPlaces(state))

/**
 * Shared by cameras and lenses, because creating a collator costs far more than a comparison.
 */
const names = new Intl.Collator()
/**
 * Sorts a copy, because `groups` is the memoized result of `selectCameraGroups`, and sorting it in
 * place would change the order for its other readers.
 */
const sortedCameras = memoize((groups: readonly CameraGroup[]) =>
  groups.toSorted((a, b) => {
    const isUnnamed = (group: CameraGroup) => !group.model || !group.serial
    // The first difference is 1 or -1 if just one camera lacks a model or serial number, which
    // puts that one last. If it is 0, the names decide.
    return Number(isUnnamed(a)) - Number(isUnnamed(b)) || names.compare(a.model + a.serial, b.model + b.serial)
  }),
)
export const selectCameraFilterOptions = (state: RootState) => sortedCameras(selectCameraGroups(state))

/**
 * Sorting in place is fine here, since `map` has just made a new array. The dates are text with
 * the day first, so they need `byDate`: as plain text, 01/07/2026 would come before 30/06/2026.
 */
const sortedDates = memoize((places: Uint32Array, dates: Groups) =>
  countNames(places, dates)
    .map(({ name, count }) => ({ date: name, count }))
    .sort((a, b) => byDate(a.date, b.date)),
)
export const selectDateFilterOptions = (state: RootState) =>
  sortedDates(selectStackedPlaces(state), dates(selectImagesById(state), undefined))

const sortedLenses = memoize((places: Uint32Array, lenses: Groups) =>
  countNames(places, lenses)
    .map(({ name, count }) => ({ lens: name, count }))
    .sort((a, b) => names.compare(a.lens, b.lens)),
)
export const selectLensFilterOptions = (state: RootState) =>
  sortedLenses(selectStackedPlaces(state), lenses(selectImagesById(state), undefined))

/**
 * These count the distinct options, not the images. The number stays the same when only the counts
 * inside the options change.
 */
export const selectCameraOptionCount = (state: RootState) => selectCameraFilterOptions(state).length
export const selectDateOptionCount = (state: RootState) => selectDateFilterOptions(state).length
export const selectLensOptionCount = (state: RootState) => selectLensFilterOptions(state).length
