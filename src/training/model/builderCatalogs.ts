import {
  type BuilderCatalogItem,
  type ItemId,
  type ItemView,
  orderCatalogItems,
  type Selections,
  type SortDirection,
} from './selections.ts'

/** The engine's record of a folder or a collection, counted with one set of filters. */
interface CountedItem
  extends Pick<BuilderCatalogItem, 'id' | 'exists' | 'lastEditedAt' | 'filteredImageCount' | 'absolutePath' | 'name'> {}
type ItemsOfCatalogs = Readonly<Record<string, readonly CountedItem[]>>

/** The same folders or collections, counted with the chosen filters, for edited readable images, and for all images. */
export interface CountedTree {
  filtered?: ItemsOfCatalogs
  available?: ItemsOfCatalogs
  unfiltered?: ItemsOfCatalogs
}

/** The folders and collections that the style has learned from, keyed by catalog. */
type Learned = Selections

/**
 * Returns a catalog's items, those with the latest edits first. Items with images to learn from come before all others,
 * or after them for "asc". `orderByAvailability` puts them into the order that is shown.
 */
export function itemsOfCatalog(
  catalogPath: string,
  view: ItemView,
  tree: CountedTree,
  learned: Learned,
  direction: SortDirection,
): BuilderCatalogItem[] {
  const available = countsOf(tree.available?.[catalogPath])
  const unfiltered = countsOf(tree.unfiltered?.[catalogPath])
  const before = new Set(learned[catalogPath]?.[view === 'folders' ? 'folderIds' : 'collectionIds'])
  const items = (tree.filtered?.[catalogPath] ?? []).map(item => ({
    ...item,
    catalogPath,
    availableCount: available.get(item.id) ?? 0,
    unfilteredCount: unfiltered.get(item.id) ?? 0,
    isInPreviousTraining: before.has(item.id),
  }))
  const ordered = [
    ...orderCatalogItems(
      direction,
      items.filter(({ availableCount }) => availableCount > 0),
    ),
    ...orderCatalogItems(
      direction,
      items.filter(({ availableCount }) => availableCount <= 0),
    ),
  ]
  return direction === 'asc' ? ordered.reverse() : ordered
}

const countsOf = (items: readonly CountedItem[] = []) =>
  new Map<ItemId, number>(items.map(({ id, filteredImageCount }) => [id, filteredImageCount]))

interface KnownCatalog {
  catalogPath: string
  isReady: boolean
  unfilteredImageCount: number
}
export type BuilderCatalogEntry<Catalog extends KnownCatalog = KnownCatalog> = Catalog & {
  /** The number of images that are selected in it. */
  selectedImageCount: number
  /** The number of images that it offers with the chosen filters. */
  maxSelectableWithCurrentFilters: number
  unavailableImageCount: number
  folders: readonly BuilderCatalogItem[]
  collections: readonly BuilderCatalogItem[]
}

/** Adds to each catalog what is selected in it and what could be. */
export function builderCatalogs<Catalog extends KnownCatalog>(
  catalogs: readonly Catalog[],
  counts: { selected: ReadonlyMap<string, number>; selectable: ReadonlyMap<string, number> },
  itemsOf: (catalogPath: string, view: ItemView) => readonly BuilderCatalogItem[],
) {
  const entries = catalogs.map((catalog): BuilderCatalogEntry<Catalog> => {
    const { catalogPath, isReady } = catalog
    const selectable = counts.selectable.get(catalogPath) ?? 0
    return {
      ...catalog,
      selectedImageCount: counts.selected.get(catalogPath) ?? 0,
      maxSelectableWithCurrentFilters: selectable,
      unavailableImageCount: catalog.unfilteredImageCount - selectable,
      folders: isReady ? itemsOf(catalogPath, 'folders') : [],
      collections: isReady ? itemsOf(catalogPath, 'collections') : [],
    }
  })
  const sum = (field: 'selectedImageCount' | 'maxSelectableWithCurrentFilters' | 'unavailableImageCount') =>
    entries.reduce((total, entry) => total + entry[field], 0)
  return {
    catalogs: entries,
    readyCatalogs: entries.filter(({ isReady }) => isReady),
    totalSelected: sum('selectedImageCount'),
    totalMaxSelectableWithCurrentFilters: sum('maxSelectableWithCurrentFilters'),
    totalUnavailable: sum('unavailableImageCount'),
  }
}

/** Shows only what was selected when the photographer began to review the selection. */
export function narrowedToSelection<Catalog extends KnownCatalog>(
  catalogs: readonly BuilderCatalogEntry<Catalog>[],
  snapshot: Selections,
): BuilderCatalogEntry<Catalog>[] {
  return catalogs.flatMap(catalog => {
    const chosen = snapshot[catalog.catalogPath]
    if (!chosen || catalog.maxSelectableWithCurrentFilters <= 0) return []
    if (!chosen.folderIds.length && !chosen.collectionIds.length) return []
    const those = (items: readonly BuilderCatalogItem[], ids: readonly ItemId[]) => {
      const known = new Set(ids)
      return items.filter(({ id, filteredImageCount }) => known.has(id) && filteredImageCount > 0)
    }
    return [
      {
        ...catalog,
        folders: those(catalog.folders, chosen.folderIds),
        collections: those(catalog.collections, chosen.collectionIds),
      },
    ]
  })
}
