import type { HighlightSets } from '../assessments/model/highlights.ts'
import { selectImagePersonMap, selectPeopleData } from '../assessments/people.ts'
import { selectShootHighlightSets } from '../assessments/select/highlights.ts'
import { filledAt, numberColumn } from '../core/columns.ts'
import { memoize } from '../core/memoize.ts'
import type { RootState } from '../core/store.ts'
import { selectIsFlagEnabled } from '../core/surroundings.ts'
import type { Filters, FilterType, FilterValue } from '../images/model/filter.ts'
import type { Asset } from '../images/model/image.ts'
import { FirstPassPlusAssessmentType as Class } from '../images/model/verdict.ts'
import { selectImagesById, selectKeptPlaces } from '../images/select.ts'
import { selectFirstPassPlusEnabled } from '../preferences/select.ts'
import { selectImagesProject } from '../projects/select.ts'
import { buildFilterPredicate, type FilterContext, type ImagePredicate, isActiveFilter } from './model/predicate.ts'

const shown = memoize((filters: Filters, hiddenVerdict: FilterType, hasPeople: boolean): Filters => {
  const isShown = (type: string) => type !== hiddenVerdict && (hasPeople || type !== 'SHOW_BY_PERSON')
  const entries = Object.entries(filters)
  return entries.every(([type]) => isShown(type))
    ? filters
    : Object.fromEntries(entries.filter(([type]) => isShown(type)))
})
/**
 * Returns the verdict filter that is hidden. There are two kinds of verdicts, and a preference decides which one is
 * shown.
 */
export const selectHiddenVerdictFilter = (state: RootState): FilterType =>
  selectFirstPassPlusEnabled(state) ? 'SHOW_BY_FIRST_PASS_RESULT' : 'SHOW_BY_FIRST_PASS_PLUS'

/**
 * Returns the filters that are applied. A filter without a menu is ignored, because nobody could see it or turn it off.
 */
export const selectEffectiveFilters = (state: RootState): Filters =>
  shown(state.images.filters, selectHiddenVerdictFilter(state), selectIsFlagEnabled(state, 'faceEmbeddingV2'))

export const selectHasActiveFilters = (state: RootState): boolean =>
  Object.values(selectEffectiveFilters(state)).some(isActiveFilter)

function predicateSelector(isAssessedOnly: boolean) {
  const predicate = memoize(
    (
      filters: Filters,
      projectPath: string | undefined,
      imagePersons: FilterContext['imagePersons'],
      highlights: HighlightSets | undefined,
    ) =>
      Object.keys(filters).length
        ? buildFilterPredicate(filters, { projectPath, imagePersons, highlights, isAssessedOnly })
        : null,
  )
  return (state: RootState): ImagePredicate | null => {
    const filters = selectEffectiveFilters(state)
    return predicate(
      filters,
      filters.SHOW_BY_FOLDER && selectImagesProject(state)?.path,
      filters.SHOW_BY_PERSON && selectPeopleData(state) ? selectImagePersonMap(state) : undefined,
      filters.SHOW_BY_FIRST_PASS_PLUS && selectShootHighlightSets(state),
    )
  }
}
/**
 * Returns null without any filter. Data that no filter reads is left out, because a change to it would only test all
 * images again.
 */
export const selectFilterPredicate = predicateSelector(false)
/** For images that leave the program: those without a verdict do not pass. */
export const selectStrictFilterPredicate = predicateSelector(true)
/**
 * Creates a selector with 1 for each image that passes. Each caller needs its own, because it remembers only the last
 * result.
 */
export const passingColumn = () =>
  numberColumn<Asset, ImagePredicate, Uint8Array>(Uint8Array, (image, passes) => (passes(image) ? 1 : 0))
const passing = passingColumn()
const withKept = memoize(filledAt)
/** Returns which images pass, indexed by place, or null if all do. */
export function selectPassing(state: RootState): Uint8Array | null {
  const passes = selectFilterPredicate(state)
  return passes && withKept(passing(selectImagesById(state), passes), selectKeptPlaces(state), 1)
}

const noValues: readonly FilterValue[] = []
export const selectFolderFilterParam = (state: RootState) => state.images.filters.SHOW_BY_FOLDER?.param
export const selectFocusScoreFilterValues = (state: RootState): readonly FilterValue[] =>
  state.images.filters.SHOW_BY_FOCUS_SCORE?.param ?? noValues
export const selectTagFilterValues = (state: RootState): readonly FilterValue[] =>
  selectEffectiveFilters(state).SHOW_BY_TAG?.param ?? noValues

const analyticsKinds: Record<FilterType, string | null> = {
  SHOW_BY_COLOR: 'color',
  SHOW_BY_DATE: 'date',
  SHOW_BY_CAMERA_LENS: 'lens',
  SHOW_BY_CAMERA_MODEL: 'camera_model',
  SHOW_BY_RATING: 'rating',
  SHOW_BY_FIRST_PASS_RESULT: 'image_assessments',
  SHOW_BY_FIRST_PASS_PLUS: 'image_assessments',
  SHOW_BY_TAG: 'tagged',
  SHOW_BY_FOLDER: null,
  SHOW_BY_FOCUS_SCORE: null,
  SHOW_BY_PERSON: null,
}
/** Returns the types of the current filters for usage events, including those without values. */
export function selectActiveFilterAnalyticsKinds(state: RootState): string[] {
  const filters = selectEffectiveFilters(state)
  const present = Object.entries(analyticsKinds).flatMap(([type, name]) => (name && filters[type] ? name : []))
  return present.length ? present : ['none']
}

const warningLevels: Readonly<Record<string, WarningLevel>> = {
  [Class.shootHighlight]: 'without_warnings',
  [Class.best]: 'without_warnings',
  [Class.aboveAverage]: 'without_warnings',
  [Class.unableToAssess]: 'without_warnings',
  [Class.average]: 'moderate_warnings',
  [Class.belowAverage]: 'strong_warnings',
  [Class.undesirable]: 'strong_warnings',
}
const resultWarningLevels: Readonly<Record<string, WarningLevel>> = {
  potential: 'without_warnings',
  unlikely: 'moderate_warnings',
  undesirable: 'strong_warnings',
}
type WarningLevel = 'without_warnings' | 'moderate_warnings' | 'strong_warnings'

/** Returns the severity of the verdicts that pass the filters, for usage events. */
export function selectAssessmentFilterWarningLevels(state: RootState): WarningLevel[] {
  const { SHOW_BY_FIRST_PASS_PLUS: classes, SHOW_BY_FIRST_PASS_RESULT: results } = selectEffectiveFilters(state)
  const levels = classes ? warningLevels : resultWarningLevels
  return ((classes ?? results)?.param ?? []).map(value => levels[String(value)]!).filter(Boolean)
}
