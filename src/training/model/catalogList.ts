import type { CatalogFilterPreset, CatalogFilters } from './catalogFilters.ts'

/** A known catalog and how far the engine has read it. */
export interface IndexedCatalog {
  catalogPath: string
  status: 'loading' | 'success' | 'error' | 'cancelled'
  isLoading: boolean
  isReady: boolean
  isError: boolean
  /** Whether it is known only from earlier training and no longer found on this machine. */
  isFromPreviousTrainingOnly: boolean
  /** Known soon after the reading has started. */
  catalogRootFolderPaths: readonly string[]
  /** The numbers of images. */
  scan?: { total: number; scanned: number; progressPercentage: number }
  /** In milliseconds since 1970. */
  indexedAt: number | null
}

/** The images of one catalog that a style has learned from. */
export interface CatalogSelection {
  lrcatPath: string
  folderIds?: (string | number)[]
  collectionIds?: (string | number)[]
  filters: CatalogFilters
  imageCount: number
}

interface Counts {
  unfilteredImageCount: number
  /** Counts images whose file or preview is available to learn from. */
  fileAvailableImageCount: number
  /** Counts those that are also edited. */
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
  /** Whether nothing is known yet. */
  isLoading: boolean
  isAnyCatalogLoading: boolean
  /** Whether the counts include the latest reading of every catalog. */
  areCountsComplete: boolean
  /** Belong to the style that is being modified. */
  trainingDataCatalogs: readonly CatalogSelection[]
  dryRunCatalogPaths: readonly string[]
}

/** Numbers of images, first by filter, then by catalog path. A filter is missing until its first answer. */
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

/** Lists all catalogs with the numbers of images that styles can learn from. */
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

/** Describes a catalog that is not connected. What was learned from it still counts. */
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
