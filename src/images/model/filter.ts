import { type ColorLabel, colorLabels, type FirstPassResult, type ImageTag, type Rating } from './image.ts'

export type FilterType =
  | 'SHOW_BY_RATING'
  | 'SHOW_BY_COLOR'
  | 'SHOW_BY_TAG'
  | 'SHOW_BY_FOLDER'
  | 'SHOW_BY_DATE'
  | 'SHOW_BY_CAMERA_MODEL'
  | 'SHOW_BY_CAMERA_LENS'
  | 'SHOW_BY_FIRST_PASS_RESULT'
  | 'SHOW_BY_FIRST_PASS_PLUS'
  | 'SHOW_BY_FOCUS_SCORE'
  | 'SHOW_BY_PERSON'

/** null stands for images without stars or colour. */
export type FilterValue = string | number | null
export interface Filter {
  type: string
  param: readonly FilterValue[]
}
/** The chosen filters, keyed by type. Stored projects may hold types of earlier versions, which filter nothing. */
export type Filters = Readonly<Record<string, Filter>>
export const noFilters: Filters = {}

/** Functions that apply a clicked value to the filter's values; null where a click only adds its value. */
const toggles: Record<FilterType, null | ((clicked: FilterValue, current: readonly FilterValue[]) => FilterValue[])> = {
  SHOW_BY_RATING: null,
  SHOW_BY_COLOR: null,
  SHOW_BY_TAG: null,
  SHOW_BY_FOLDER: null,
  SHOW_BY_DATE: toggleFilterValue,
  SHOW_BY_CAMERA_MODEL: toggleFilterValue,
  SHOW_BY_CAMERA_LENS: toggleFilterValue,
  SHOW_BY_FIRST_PASS_RESULT: toggleFilterValue,
  SHOW_BY_FIRST_PASS_PLUS: toggleFilterValue,
  SHOW_BY_FOCUS_SCORE: toggleFocusScoreFilterValue,
  SHOW_BY_PERSON: togglePersonFilterValue,
}

export interface FilterChange {
  filterType: FilterType
  filterParam: FilterValue
}

export function addFilterValue({ filterType, filterParam }: FilterChange, current?: Filter): Filter {
  const values = current?.param ?? []
  const toggle = toggles[filterType]
  return { type: filterType, param: toggle ? toggle(filterParam, values) : [...new Set([...values, filterParam])] }
}

export function removeFilterParam({ filterType, filterParam }: FilterChange, current?: Filter): Filter {
  return { type: filterType, param: (current?.param ?? []).filter(value => value !== filterParam) }
}

/** All values of the filters that can show everything but one; null where only the menu knows the values. */
const allValues: Record<FilterType, null | readonly FilterValue[]> = {
  SHOW_BY_RATING: [null, 1, 2, 3, 4, 5] satisfies (Rating | null)[],
  SHOW_BY_COLOR: [null, ...colorLabels] satisfies (ColorLabel | null)[],
  SHOW_BY_TAG: ['tagged', 'untagged', 'rejected'] satisfies ImageTag[],
  SHOW_BY_FOLDER: null,
  SHOW_BY_DATE: null,
  SHOW_BY_CAMERA_MODEL: null,
  SHOW_BY_CAMERA_LENS: null,
  SHOW_BY_FIRST_PASS_RESULT: ['potential', 'unlikely', 'undesirable'] satisfies FirstPassResult[],
  SHOW_BY_FIRST_PASS_PLUS: null,
  SHOW_BY_FOCUS_SCORE: null,
  SHOW_BY_PERSON: null,
}
export function buildAllButOneFilter({ filterType, filterParam }: FilterChange): Filter | undefined {
  const values = allValues[filterType]
  return values ? { type: filterType, param: values.filter(value => value !== filterParam) } : undefined
}

/**
 * Returns all values but the clicked one, or null when these are already chosen: a second click shows everything again.
 */
export function allButOneValues<Value extends FilterValue>(
  all: readonly Value[],
  clicked: Value,
  current: readonly FilterValue[],
): Value[] | null {
  const others = all.filter(value => value !== clicked)
  const hold = others.length > 0 && others.length === current.length && others.every(value => current.includes(value))
  return hold ? null : others
}

export function toggleFilterValue(clicked: FilterValue, current: readonly FilterValue[] = []): FilterValue[] {
  return current.includes(clicked) ? current.filter(value => value !== clicked) : [...current, clicked]
}

// ------------------------------------------------------------------------------------------- people

const personModes = ['mode:any', 'mode:all'] as const
export type PersonFilterMode = (typeof personModes)[number]
const isPersonMode = (value: FilterValue): value is PersonFilterMode => personModes.includes(value as PersonFilterMode)

export function parsePersonFilterParam(param: readonly FilterValue[]): { personIds: string[]; mode: PersonFilterMode } {
  return {
    personIds: param.filter(value => !isPersonMode(value)).map(String),
    mode: param.find(isPersonMode) ?? 'mode:any',
  }
}

/** Selects or deselects a person, or changes the mode. Without any person, the filter is empty and loses its mode. */
export function togglePersonFilterValue(clicked: FilterValue, current: readonly FilterValue[] = []): FilterValue[] {
  const { personIds, mode } = parsePersonFilterParam(current)
  const [ids, nextMode] = isPersonMode(clicked) ? [personIds, clicked] : [toggleFilterValue(clicked, personIds), mode]
  return ids.length ? [...ids, nextMode] : []
}

// ------------------------------------------------------------------------------------------- focus scores

const focusModes = ['filter-above', 'filter-below', 'filter-exact'] as const
export type FocusScoreMode = (typeof focusModes)[number]
const isFocusMode = (value: FilterValue): value is FocusScoreMode => focusModes.includes(value as FocusScoreMode)
const isToken = (value: FilterValue) => value === 'all' || value === 'no-score'

/** Splits a focus filter into "all" and "no-score", the scores, and the mode. */
export function parseFocusScoreFilter(param: readonly FilterValue[]) {
  return {
    tokens: param.filter(isToken),
    scores: param.filter(value => !isToken(value) && !isFocusMode(value)),
    mode: param.find(isFocusMode),
  }
}

export function toggleFocusScoreFilterValue(clicked: FilterValue, current: readonly FilterValue[] = []): FilterValue[] {
  const { tokens, scores, mode } = parseFocusScoreFilter(current)
  const noScore = tokens.filter(token => token === 'no-score')
  if (isToken(clicked)) {
    if (!current.length) return clicked === 'all' ? ['all', 'no-score'] : ['all']
    if (current.includes(clicked)) return neverOnlyWithout(current.filter(value => value !== clicked))
    return neverOnlyWithout(clicked === 'all' ? [...tokens, clicked] : [...current, clicked])
  }
  if (isFocusMode(clicked)) {
    if (!mode || mode === clicked) return [...current.filter(value => !isFocusMode(value)), clicked]
    return [...tokens, ...scores.slice(-1), clicked]
  }
  if (!current.length) return ['no-score', clicked, 'filter-above']
  if (mode !== 'filter-exact') return [...noScore, clicked, mode ?? 'filter-above']
  return scores.includes(clicked)
    ? neverOnlyWithout([...noScore, ...scores.filter(score => score !== clicked), mode])
    : [...noScore, ...scores, clicked, mode]
}

/** Shows all images where a filter would show only those without a score. */
function neverOnlyWithout(param: FilterValue[]): FilterValue[] {
  const only = param.includes('no-score') && param.every(value => value === 'no-score' || isFocusMode(value))
  return only ? ['all', ...param] : param
}
