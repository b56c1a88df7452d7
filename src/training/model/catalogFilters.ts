/*
 * Translates catalog filters between the names used in the application and those of the engine,
 * and defines the presets for counting. One table for each kind of filter serves both directions:
 * it is read as it stands towards the engine and inverted on the way back.
 */
import type { CatalogFilters as EngineFilters } from '../../../platform/engine/contract.ts'

/**
 * The values must be unique within each table, because inverting it would keep only the last of
 * two equal ones.
 */
const colorLabels = {
  noColor: 'NoColor',
  red: 'Red',
  yellow: 'Yellow',
  green: 'Green',
  blue: 'Blue',
  purple: 'Purple',
} as const
const starRatings = {
  noStar: 'NoStar',
  oneStar: 'OneStar',
  twoStars: 'TwoStars',
  threeStars: 'ThreeStars',
  fourStars: 'FourStars',
  fiveStars: 'FiveStars',
} as const
const pickedStatus = { unflagged: 'Unflagged', flagged: 'Flagged', rejected: 'Rejected' } as const
const historySteps = { edited: 'Edited', editedAndExported: 'EditedAndExported' } as const

/** Chooses which images of a catalog count. An empty or missing list restricts nothing. */
export interface CatalogFilters {
  colorLabels?: (keyof typeof colorLabels)[]
  starRatings?: (keyof typeof starRatings)[]
  pickedStatus?: (keyof typeof pickedStatus)[]
  /**
   * A single step and not a list, so it is looked up directly and stays undefined when it is
   * missing.
   */
  historyStep?: keyof typeof historySteps
  fileOrSmartPreviewExists?: boolean
  colourType?: EngineFilters['colour_type']
}

const there = { fileOrSmartPreviewExists: true } as const
/** The filters that catalogs are counted with. */
export const catalogFilterPresets = {
  unfiltered: {},
  fileAvailable: there,
  available: { ...there, historyStep: 'edited' },
  exported: { ...there, historyStep: 'editedAndExported' },
  availableBw: { ...there, historyStep: 'edited', colourType: 'bw' },
  exportedBw: { ...there, historyStep: 'editedAndExported', colourType: 'bw' },
} as const satisfies Record<string, CatalogFilters>
/**
 * Derived from the presets, so adding one extends this type and everything keyed by it.
 */
export type CatalogFilterPreset = keyof typeof catalogFilterPresets

/**
 * The filters `colorLabels: ['red']` and `historyStep: 'edited'` become `['Red']` and `'Edited'`,
 * with empty lists for the stars and the picked status. Missing filters give an empty object
 * instead.
 */
export function lightroomFiltersToEngine(filters: CatalogFilters | undefined): EngineFilters {
  if (!filters) return {}
  return {
    color_labels: translate(filters.colorLabels, colorLabels),
    star_ratings: translate(filters.starRatings, starRatings),
    picked_status: translate(filters.pickedStatus, pickedStatus),
    history_steps: filters.historyStep && historySteps[filters.historyStep],
    file_or_smart_preview_exists: filters.fileOrSmartPreviewExists,
    colour_type: filters.colourType,
  }
}

/**
 * Values that the tables do not know are dropped from the lists, and an unknown history step
 * becomes undefined. Translating such filters back to the engine therefore does not restore them.
 */
export function lightroomFiltersFromEngine(filters: EngineFilters): CatalogFilters {
  return {
    colorLabels: translate(filters.color_labels, inverted(colorLabels)),
    starRatings: translate(filters.star_ratings, inverted(starRatings)),
    pickedStatus: translate(filters.picked_status, inverted(pickedStatus)),
    historyStep: filters.history_steps && inverted(historySteps)[filters.history_steps],
    fileOrSmartPreviewExists: filters.file_or_smart_preview_exists,
    colourType: filters.colour_type,
  }
}

/** Leaves out values that the table does not contain. */
const translate = <From extends string, To>(values: readonly From[] = [], table: Record<From, To>): To[] =>
  values.flatMap(value => (Object.hasOwn(table, value) ? [table[value]] : []))

/**
 * Swaps names and values, so `noColor: 'NoColor'` becomes `NoColor: 'noColor'`.
 */
const inverted = <From extends string, To extends string>(table: Record<From, To>) =>
  Object.fromEntries(Object.entries(table).map(([from, to]) => [to, from])) as Record<To, From>
