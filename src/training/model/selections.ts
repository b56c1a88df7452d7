import type { CatalogFilters } from './catalogFilters.ts'

export type ItemId = string | number
export type SortDirection = 'asc' | 'desc'
export type ItemView = 'folders' | 'collections'

/** The selected folders and collections of a catalog. With two empty lists, nothing is selected. */
interface CatalogSelections {
  folderIds: ItemId[]
  collectionIds: ItemId[]
}
/** Keyed by catalog path. */
export type Selections = Record<string, CatalogSelections>

/** The photographer's choices in the builder. */
export interface StyleBuilderFormValues {
  profileId: string
  /** The filters apply to every catalog. */
  filters: CatalogFilters
  selections: Selections
}

/** A folder or a collection of a catalog. Ids are unique only within one catalog. */
export interface BuilderCatalogItem {
  id: ItemId
  catalogPath: string
  /** Only folders have one. */
  absolutePath?: string
  /** Only collections have one. */
  name?: string
  /** Whether it still exists on the drive. */
  exists: boolean
  /** In milliseconds since 1970. */
  lastEditedAt: number | null
  /** The number of images that pass the chosen filters. */
  filteredImageCount: number
  /** The number of edited images that can be read. */
  availableCount: number
  unfilteredCount: number
  /** Whether the style has learned from it before. It then stays selected. */
  isInPreviousTraining: boolean
}

const listOf = { folders: 'folderIds', collections: 'collectionIds' } as const
const nothing: CatalogSelections = { folderIds: [], collectionIds: [] }

export const hasSelection = (selection: CatalogSelections | undefined): boolean =>
  !!selection && selection.folderIds.length + selection.collectionIds.length > 0

export const isSelected = (selections: Selections, view: ItemView, { catalogPath, id }: BuilderCatalogItem): boolean =>
  !!selections[catalogPath]?.[listOf[view]].includes(id)

/**
 * Returns the training request for the shown catalogs. With one whose drive is not connected, the training would wait.
 */
export const selectionsToTrainArgs = (
  { profileId, filters, selections }: StyleBuilderFormValues,
  shown: readonly { catalogPath: string }[],
) => ({
  profileId,
  filters,
  catalogs: Object.entries(selections)
    .filter(([path, selection]) => hasSelection(selection) && shown.some(({ catalogPath }) => catalogPath === path))
    .map(([catalogPath, { folderIds, collectionIds }]) => ({ catalogPath, folderIds, collectionIds })),
})

interface TrainingDataCatalog {
  lrcatPath: string
  folderIds?: ItemId[]
  collectionIds?: ItemId[]
  filters: CatalogFilters
}

/** Returns what a style has learned from, as the selection to start from. */
export const selectionsFromTrainingData = (catalogs: readonly TrainingDataCatalog[]): Selections =>
  Object.fromEntries(
    catalogs.map(({ lrcatPath, folderIds = [], collectionIds = [] }) => [lrcatPath, { folderIds, collectionIds }]),
  )

const MANY_EXPORTED = 3000

export function defaultBuilderFilters(known: {
  trainingDataCatalogs: readonly TrainingDataCatalog[]
  totalExported: number
}): CatalogFilters {
  const last = known.trainingDataCatalogs.at(-1)
  if (last) return last.filters
  const historyStep = known.totalExported > MANY_EXPORTED ? 'editedAndExported' : 'edited'
  return { fileOrSmartPreviewExists: true, historyStep }
}

/** Returns undefined for an item that the style has already learned from, because it must stay selected. */
export function withItemToggled(
  selections: Selections,
  view: ItemView,
  item: BuilderCatalogItem,
): Selections | undefined {
  const isChosen = isSelected(selections, view, item)
  if (isChosen && item.isInPreviousTraining) return undefined
  return changed(selections, view, item.catalogPath, ids =>
    isChosen ? ids.filter(id => id !== item.id) : [...ids, item.id],
  )
}

/** Selects exactly the shown items in each shown catalog. */
export const withAllSelected = (selections: Selections, view: ItemView, items: readonly BuilderCatalogItem[]) =>
  changedFor(selections, view, items, shown => () => shown.map(({ id }) => id))

/** Keeps the items that the style has learned from. */
export const withNoneSelected = (selections: Selections, view: ItemView, items: readonly BuilderCatalogItem[]) => {
  const touched = items.filter(({ catalogPath }) => selections[catalogPath])
  return changedFor(selections, view, touched, shown => ids => {
    const kept = new Set(shown.filter(({ isInPreviousTraining }) => isInPreviousTraining).map(({ id }) => id))
    return ids.filter(id => kept.has(id))
  })
}

export function selectionState(selections: Selections, view: ItemView, items: readonly BuilderCatalogItem[]) {
  const list = listOf[view]
  let isAllSelected = true
  let isNoneSelected = true
  for (const [catalogPath, shown] of Map.groupBy(items, item => item.catalogPath)) {
    const chosen = new Set(selections[catalogPath]?.[list])
    isAllSelected &&= shown.every(({ id }) => chosen.has(id))
    for (const { id, isInPreviousTraining } of shown) if (isInPreviousTraining) chosen.delete(id)
    isNoneSelected &&= chosen.size === 0
  }
  return { isAllSelected, isNoneSelected }
}

function changedFor(
  selections: Selections,
  view: ItemView,
  items: readonly BuilderCatalogItem[],
  change: (shown: BuilderCatalogItem[]) => (ids: ItemId[]) => ItemId[],
): Selections {
  let result = selections
  for (const [catalogPath, shown] of Map.groupBy(items, item => item.catalogPath))
    result = changed(result, view, catalogPath, change(shown))
  return result
}

function changed(selections: Selections, view: ItemView, catalogPath: string, change: (ids: ItemId[]) => ItemId[]) {
  const before = selections[catalogPath] ?? nothing
  return { ...selections, [catalogPath]: { ...before, [listOf[view]]: change(before[listOf[view]]) } }
}

/** Sorts by the last edit: newest first and undated last, or the reverse. */
export function orderCatalogItems<Item extends { lastEditedAt: number | null }>(
  direction: SortDirection,
  items: readonly Item[],
): Item[] {
  const turn = direction === 'desc' ? -1 : 1
  return items.toSorted((a, b) => {
    if (a.lastEditedAt === null || b.lastEditedAt === null)
      return turn * (Number(a.lastEditedAt !== null) - Number(b.lastEditedAt !== null))
    return turn * (a.lastEditedAt - b.lastEditedAt)
  })
}

/** Puts items with images to learn from first, in either sort direction. */
export function orderByAvailability<Item extends { availableCount: number }>(
  items: readonly Item[],
  direction: SortDirection,
): Item[] {
  const { available = [], rest = [] } = Object.groupBy(items, ({ availableCount }) =>
    availableCount > 0 ? 'available' : 'rest',
  )
  return direction === 'desc' ? [...available, ...rest] : [...available.reverse(), ...rest.reverse()]
}
