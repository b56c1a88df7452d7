/*
 * Joins the catalog list with image counts, folder and collection trees and the current selection.
 * Two dry runs of the training supply the counts, one for what is selected and one for everything
 * selectable under the same filters. The trees and the learned items feed a lazy lookup, from
 * which the model builds the final catalogs. Inputs are memoized step by step, so an unrelated
 * render does not rebuild the lists.
 */
import { useMemo } from 'react'
import { builderCatalogs, type CountedTree, itemsOfCatalog } from '../../model/builderCatalogs.ts'
import { type CatalogFilters, catalogFilterPresets } from '../../model/catalogFilters.ts'
import type { CatalogList } from '../../model/catalogList.ts'
import {
  type ItemView,
  type Selections,
  type SortDirection,
  type StyleBuilderFormValues,
  selectionsFromTrainingData,
  selectionsToTrainArgs,
} from '../../model/selections.ts'
import { type TrainProfileArgs, trainingQueries } from '../../queries.ts'

const { getLightroomCatalogsFolders, getLightroomCatalogsCollections, trainProfileDryRun } = trainingQueries.endpoints

export type BuilderCatalogList = ReturnType<typeof useBuilderCatalogList>
export type BuilderCatalog = BuilderCatalogList['catalogs'][number]

/** Returns all catalogs with their folders and collections, and with the photographer's selection. */
export function useBuilderCatalogList(values: StyleBuilderFormValues, list: CatalogList, direction: SortDirection) {
  const { profileId, filters } = values
  // The paths are joined into one string because strings compare by content: a new array with the
  // same paths gives the same key, and the memoized path list keeps its identity.
  const readyKey = list.readyCatalogs.map(({ catalogPath }) => catalogPath).join('\n')
  const paths = useMemo(() => (readyKey ? readyKey.split('\n') : []), [readyKey])

  const chosen = useCounts(useMemo(() => selectionsToTrainArgs(values, list.catalogs), [values, list.catalogs]))
  // Entries with nothing but a path name no folders or collections, so the second dry run covers
  // each ready catalog as a whole.
  const whole = useMemo(() => paths.map(catalogPath => ({ catalogPath })), [paths])
  const selectable = useCounts(useMemo(() => ({ profileId, filters, catalogs: whole }), [profileId, filters, whole]))
  const folders = useTree('folders', profileId, paths, filters)
  const collections = useTree('collections', profileId, paths, filters)

  // Learned items stay selected, except in catalogs that are not connected: the training would wait for these forever.
  const awayKey = list.catalogs.flatMap(one => (one.isFromPreviousTrainingOnly ? one.catalogPath : [])).join('\n')
  const learned = useMemo(() => {
    const away = awayKey.split('\n')
    return selectionsFromTrainingData(list.trainingDataCatalogs.filter(({ lrcatPath }) => !away.includes(lrcatPath)))
  }, [list.trainingDataCatalogs, awayKey])
  const itemsOf = useMemo(
    () => itemsByCatalog({ folders: folders.tree, collections: collections.tree }, learned, direction),
    [folders.tree, collections.tree, learned, direction],
  )
  const shown = useMemo(
    () => builderCatalogs(list.catalogs, { selected: chosen.counts, selectable: selectable.counts }, itemsOf),
    [list.catalogs, chosen.counts, selectable.counts, itemsOf],
  )
  const isLoading =
    list.isLoading || chosen.isLoading || selectable.isLoading || folders.isLoading || collections.isLoading
  // Properties of the built result replace those of the same name in the incoming list.
  return useMemo(() => ({ ...list, ...shown, isLoading }), [list, shown, isLoading])
}

/** Returns numbers of images, keyed by catalog. The old numbers stay until the new ones arrive. */
function useCounts(order: TrainProfileArgs) {
  const isEmpty = !order.catalogs.length
  const { data, isLoading } = trainProfileDryRun.useQuery(order, { skip: isEmpty })
  // An empty order is not sent, and its map is emptied explicitly, since the query may still hold
  // data from an earlier order.
  const counts = useMemo(
    () => new Map(isEmpty ? [] : data?.map(({ catalogPath, toTrainCount }) => [catalogPath, toTrainCount])),
    [data, isEmpty],
  )
  // True just for a first load without data, so changing a filter later does not bring the loading
  // state back.
  return { counts, isLoading }
}

function useTree(view: ItemView, profileId: string, catalogPaths: readonly string[], filters: CatalogFilters) {
  // The two calls above pass a fixed view, so each runs the same query hook at every render, as
  // React requires.
  const { useQuery } = view === 'folders' ? getLightroomCatalogsFolders : getLightroomCatalogsCollections
  const skip = { skip: !catalogPaths.length }
  // Asks for the same tree under three filter sets: the photographer's own, and the "available"
  // and "unfiltered" presets.
  const filtered = useQuery({ profileId, catalogPaths, filters }, skip)
  const available = useQuery({ profileId, catalogPaths, filters: catalogFilterPresets.available }, skip)
  const unfiltered = useQuery({ profileId, catalogPaths, filters: catalogFilterPresets.unfiltered }, skip)
  const tree = useMemo(
    (): CountedTree => ({ filtered: filtered.data, available: available.data, unfiltered: unfiltered.data }),
    [filtered.data, available.data, unfiltered.data],
  )
  return { tree, isLoading: filtered.isLoading || available.isLoading || unfiltered.isLoading }
}

/** Makes each list only once, when it is first needed. */
function itemsByCatalog(trees: Record<ItemView, CountedTree>, learned: Selections, direction: SortDirection) {
  // The cache belongs to one returned function. New trees, learned items or a new sort direction
  // create a new function with empty maps, so entries never need to be cleared.
  const made = { folders: new Map(), collections: new Map() }
  return (catalogPath: string, view: ItemView): ReturnType<typeof itemsOfCatalog> => {
    const known = made[view].get(catalogPath)
    if (known) return known
    const items = itemsOfCatalog(catalogPath, view, trees[view], learned, direction)
    made[view].set(catalogPath, items)
    return items
  }
}
