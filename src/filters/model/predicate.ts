/*
 * Turns a set of filters into one function that tells whether an image passes.
 * `buildFilterPredicate` drops filters without values, looks up each remaining one in `kinds` by
 * its type, and lets that entry prepare a test from the values and the context. The tests are then
 * joined by 'all' or 'any'. Value sets and focus limits are worked out during this preparation, so
 * a predicate must be built again when the filters or the context change.
 */
import {
  effectiveFirstPassPlusAssessment,
  type HighlightSets,
  noShootHighlights,
} from '../../assessments/model/highlights.ts'
import { log } from '../../core/log.ts'
import {
  type Filter,
  type Filters,
  type FilterType,
  parseFocusScoreFilter,
  parsePersonFilterParam,
} from '../../images/model/filter.ts'
import type { Asset } from '../../images/model/image.ts'
import { dateTextOf } from './dates.ts'
import { folderKeyOf } from './folder.ts'

export type ImagePredicate = (image: Asset) => boolean

/** Information that filters need besides the image. */
export interface FilterContext {
  /** If false, filters by date, camera, lens, focus and person let everything pass. */
  withAdvanced?: boolean
  method?: 'all' | 'any'
  /** Whether images without a verdict fail filters by verdict. In lists they pass, so that no photograph is missed. */
  isAssessedOnly?: boolean
  projectPath?: string
  /**
   * Absent until the engine has answered which people are in which image. Until then, filters by person let everything
   * pass.
   */
  imagePersons?: ReadonlyMap<string, readonly string[]>
  highlights?: HighlightSets
}

export function buildFilterPredicate(filters: Filters, context: FilterContext = {}): ImagePredicate {
  const { withAdvanced = true, method = 'all' } = context
  const tests = Object.values(filters)
    .filter(isActiveFilter)
    .map(filter => {
      // A type without an entry, or an advanced one while those are turned off, passes every
      // image. With 'any', one such filter is enough to let everything through.
      const kind = kinds[filter.type as FilterType]
      return kind && (withAdvanced || !kind.advanced) ? kind.test(filter.param, context) : passAll
    })
  if (tests.length === 1) return tests[0]!
  // Without tests, `every` is true and `some` is false: no active filter shows everything with
  // 'all' and nothing with 'any'.
  return method === 'all' ? image => tests.every(test => test(image)) : image => tests.some(test => test(image))
}

export const isActiveFilter = (filter: Filter | undefined): filter is Filter =>
  Array.isArray(filter?.param) && filter.param.length > 0

const passAll: ImagePredicate = () => true

type Param = Filter['param']
interface Kind {
  advanced?: true
  test(param: Param, context: FilterContext): ImagePredicate
}

const among =
  (read: (image: Asset) => unknown) =>
  (param: Param): ImagePredicate => {
    // Values are compared without conversion, so the number 3 does not match the text '3', while
    // null finds images whose value is null.
    const values: ReadonlySet<unknown> = new Set(param)
    return image => values.has(read(image))
  }

const kinds: Record<FilterType, Kind> = {
  SHOW_BY_RATING: { test: among(image => image.rating) },
  SHOW_BY_COLOR: { test: among(image => image.color) },
  SHOW_BY_TAG: { test: among(image => image.tag) },
  SHOW_BY_FOLDER: {
    test: (param, { projectPath }) => among(image => folderKeyOf(image.path, projectPath))(param),
  },
  SHOW_BY_DATE: { advanced: true, test: among(image => dateTextOf(image.captureTimestamp)) },
  SHOW_BY_CAMERA_MODEL: { advanced: true, test: among(image => image.cameraSerial) },
  SHOW_BY_CAMERA_LENS: { advanced: true, test: among(image => image.cameraLens) },
  // in lists, images without a verdict count as potential picks
  SHOW_BY_FIRST_PASS_RESULT: {
    test: (param, { isAssessedOnly }) =>
      among(image => image.firstPassResult ?? (isAssessedOnly ? undefined : 'potential'))(param),
  },
  SHOW_BY_FIRST_PASS_PLUS: {
    // For an image without a result the chosen classes do not matter: `isAssessedOnly` alone
    // decides.
    test: (param, { highlights = noShootHighlights, isAssessedOnly }) => {
      const classes: ReadonlySet<unknown> = new Set(param)
      return image =>
        image.firstPassPlusResult ? classes.has(effectiveFirstPassPlusAssessment(image, highlights)) : !isAssessedOnly
    },
  },
  SHOW_BY_FOCUS_SCORE: {
    advanced: true,
    test: param => {
      // Prepared once per filter, so a missing mode is logged once and not for each image.
      const matches = matchesFocusScoreFilter(param)
      return image => matches(image.focusScore)
    },
  },
  SHOW_BY_PERSON: {
    advanced: true,
    test: (param, { imagePersons }) => {
      const { personIds, mode } = parsePersonFilterParam(param)
      if (!imagePersons) return passAll
      return ({ id }) => {
        // An image missing from the map shows nobody, so it fails as soon as the filter names a
        // person.
        const persons = imagePersons.get(id) ?? []
        const isSeen = (person: string) => persons.includes(person)
        return mode === 'mode:all' ? personIds.every(isSeen) : personIds.some(isSeen)
      }
    },
  },
}

export function matchesFocusScoreFilter(param: Param): (score: number | null) => boolean {
  const passesUnscored = param.includes('no-score')
  // 'all' wins over single scores and their mode; only 'no-score' still matters beside it.
  if (param.includes('all')) return score => passesUnscored || score !== null
  if (passesUnscored && param.length === 1) return score => score === null
  const { scores, mode } = parseFocusScoreFilter(param)
  const wanted = scores.map(score => Number.parseInt(String(score), 10)).filter(score => !Number.isNaN(score))
  if (!wanted.length) return () => true
  if (!mode)
    log.warn(
      "Legacy focus score filter detected - defaulting to 'filter-above'. Please update to explicitly include a filter mode.",
    )
  // With 4 and 6 chosen, 'filter-below' passes scores up to 6, and 'filter-above' or no mode
  // passes scores from 4.
  const lowest = Math.min(...wanted)
  const highest = Math.max(...wanted)
  return score => {
    if (score === null) return passesUnscored
    if (mode === 'filter-exact') return wanted.includes(score)
    return mode === 'filter-below' ? score <= highest : score >= lowest
  }
}
