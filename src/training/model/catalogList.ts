import type { CatalogFilterPreset, CatalogFilters } from './catalogFilters.ts'

/** A catalog that the page knows, and how far the engine has read it. */
export interface IndexedCatalog {
  catalogPath: string
  status: 'loading' | 'success' | 'error' | 'cancelled'
  isLoading: boolean
  isReady: boolean
  isError: boolean
  /** It is not among the catalogs of this machine any more. */
  isFromPreviousTrainingOnly: boolean
  /** Known soon after the reading has begun. */
  catalogRootFolderPaths: readonly string[]
  /** Images. */
  scan?: { total: number; scanned: number; progressPercentage: number }
  /** Milliseconds since 1970. */
  indexedAt: number | null
}

/** What a style has learned from in one catalog. */
export interface CatalogSelection {
  lrcatPath: string
  folderIds?: (string | number)[]
  collectionIds?: (string | number)[]
  filters: CatalogFilters
  imageCount: number
}

interface Counts {
  unfilteredImageCount: number
  /** The photograph itself or a preview to learn from is at hand. */
  fileAvailableImageCount: number
  /** That, and edited. */
  availableImageCount: number
  exportedImageCount: number
  availableImageCountBw: number
  exportedImageCountBw: number
}
export interface CatalogListEntry extends IndexedCatalog, Counts {
  totalImageCount: number
  isInPreviousTraining: boolean
}

export interface CatalogList {
  catalogs: readonly CatalogListEntry[]
  readyCatalogs: readonly CatalogListEntry[]
  catalogCount: number
  readyCatalogCount: number
  totalUnfiltered: number
  totalFileAvailable: number
  totalAvailable: number
  totalAvailableBw: number
  totalExported: number
  totalExportedBw: number
  /** Nothing can be said yet. */
  isLoading: boolean
  isAnyCatalogLoading: boolean
  /** The counts are those of all that has been read, as it was read last. */
  areCountsComplete: boolean
  /** Of the style that is being modified. */
  trainingDataCatalogs: readonly CatalogSelection[]
  dryRunCatalogPaths: readonly string[]
}

/** Images by catalog path, for each filter; absent until the first answer. */
export type CatalogCounts = Partial<Record<CatalogFilterPreset, ReadonlyMap<string, number>>>

const fields = {
  unfilteredImageCount: 'unfiltered',
  fileAvailableImageCount: 'fileAvailable',
  availableImageCount: 'available',
  exportedImageCount: 'exported',
  availableImageCountBw: 'availableBw',
  exportedImageCountBw: 'exportedBw',
} as const satisfies Record<keyof Counts, CatalogFilterPreset>

interface Known {
  index: readonly IndexedCatalog[]
  counts: CatalogCounts
  previousTraining: readonly CatalogSelection[]
  isLoading: boolean
  areCountsComplete: boolean
}

/** All catalogs with what styles can learn from each. */
export function listCatalogs(known: Known): CatalogList {
  const { index, counts, previousTraining, isLoading, areCountsComplete } = known
  const before = new Set(previousTraining.map(({ lrcatPath }) => lrcatPath))
  const here = new Set(index.map(({ catalogPath }) => catalogPath))
  const catalogs = [
    ...index.map(catalog => ({
      ...catalog,
      ...countsOf(preset => counts[preset]?.get(catalog.catalogPath) ?? 0),
      totalImageCount: catalog.scan?.total ?? 0,
      isInPreviousTraining: before.has(catalog.catalogPath),
    })),
    ...previousTraining.filter(({ lrcatPath }) => !here.has(lrcatPath)).map(ofPreviousTraining),
  ]
  const readyCatalogs = catalogs.filter(({ isReady }) => isReady)
  const total = (field: keyof Counts) => catalogs.reduce((sum, catalog) => sum + catalog[field], 0)
  return {
    catalogs,
    readyCatalogs,
    catalogCount: catalogs.length,
    readyCatalogCount: readyCatalogs.length,
    totalUnfiltered: total('unfilteredImageCount'),
    totalFileAvailable: total('fileAvailableImageCount'),
    totalAvailable: total('availableImageCount'),
    totalAvailableBw: total('availableImageCountBw'),
    totalExported: total('exportedImageCount'),
    totalExportedBw: total('exportedImageCountBw'),
    isLoading,
    isAnyCatalogLoading: catalogs.some(catalog => catalog.isLoading),
    areCountsComplete,
    trainingDataCatalogs: previousTraining,
    dryRunCatalogPaths: [...(counts.unfiltered?.keys() ?? [])],
  }
}

/** A catalog that is away now: what was learned from it still counts. */
function ofPreviousTraining({ lrcatPath, imageCount }: CatalogSelection): CatalogListEntry {
  return {
    ...countsOf(preset => (preset.endsWith('Bw') ? 0 : imageCount)),
    catalogPath: lrcatPath,
    status: 'success',
    isReady: true,
    isLoading: false,
    isError: false,
    isInPreviousTraining: true,
    isFromPreviousTrainingOnly: true,
    indexedAt: null,
    catalogRootFolderPaths: [],
    totalImageCount: imageCount,
  }
}

const countsOf = (count: (preset: CatalogFilterPreset) => number) =>
  Object.fromEntries(Object.entries(fields).map(([field, preset]) => [field, count(preset)])) as unknown as Counts
