import { createAction } from '@reduxjs/toolkit'
import { dequal } from 'dequal'
import type { AssetResource, AssetsDocument } from '../../platform/engine/contract.ts'
import { closeProject, imagesDeleted, openProjectReady, projectActivated } from '../core/actions.ts'
import { plainReducer } from '../core/plainReducer.ts'
import {
  addRecords,
  editRecords,
  keepRecords,
  noRecords,
  type Records,
  recordOf,
  withoutCopies,
} from '../core/records.ts'
import { normalizeProjectAssets, type RankNewImages } from './model/assets.ts'
import { decideImages, updateImages } from './model/changes.ts'
import {
  addFilterValue,
  buildAllButOneFilter,
  type Filter,
  type FilterChange,
  type Filters,
  type FilterType,
  noFilters,
  removeFilterParam,
} from './model/filter.ts'
import type { Asset, ImageDecision, ImageUpdate } from './model/image.ts'
import type { SortKey } from './model/sort.ts'

declare module '../core/store.ts' {
  interface RootState {
    images: ImagesState
  }
}

/** The images of the open project, with the filters and the order in which they show. */
export interface ImagesState {
  /** The project of these images. Answers for another project come too late and are dropped. */
  projectId: string | null
  imagesLoading: boolean
  /** Whether the project shows as it was left. From then on, one of its images is always active. */
  isReady: boolean
  /** All images in the engine's order; later ones are appended. */
  images: Records<Asset>
  filters: Filters
  /** The filters that are put aside while the filter panel is closed. */
  savedFilters: Filters
  filtersOpen: boolean
  sortKey: string
  sortDirection: 'asc' | 'desc'
  /** The chosen order. Without one, the order in the preferences applies. */
  sortOption?: SortKey
}

export type ImagesView = Pick<
  ImagesState,
  'filters' | 'savedFilters' | 'filtersOpen' | 'sortKey' | 'sortDirection' | 'sortOption'
>

export const imagesInitialState: ImagesState = {
  projectId: null,
  imagesLoading: true,
  isReady: false,
  images: noRecords,
  filters: noFilters,
  savedFilters: noFilters,
  filtersOpen: false,
  sortKey: 'filename',
  sortDirection: 'asc',
}

export const fetchImagesRequest = createAction<{ projectId: string; showLoadingSpinner?: boolean }>('images/request')
export const imagesFetched = createAction<FetchedImages>('images/fetched')
/** Restores the images that a project had when it was left. */
export const imagesRecalled = createAction<{ projectId: string; images: Records<Asset> }>('images/recalled')
export const imagesFetchFailed = createAction<{ projectId: string; error?: unknown }>('images/fetchFailed')
export const projectAssetsAdded = createAction<{
  projectId: string
  assets: readonly AssetResource[]
  included?: AssetsDocument['included']
  rank?: RankNewImages
}>('images/added')
/** Findings of the engine. They are collected, and sent a few times a second at most. */
export const imageAttributesUpdated = createAction<readonly ImageUpdate[]>('images/attributesUpdated')
/** Decisions of the photographer: the only changes of images that undo takes back. */
export const imagesMetadataChanged = createAction<{ update: readonly ImageDecision[]; trigger?: string }>(
  'images/metadataChanged',
)
/** The engine has refused decisions about these images and keeps its former values. */
export const decisionsRefused = createAction<{ projectId: string; refused: readonly { id: string; title: string }[] }>(
  'images/decisionsRefused',
)
const updateImageParam = createAction<{ id: string; key: keyof Asset; value: unknown }>('UPDATE_IMAGE_PARAM')
export const resetImagesRatedWithKeys = createAction('images/resetRatedWithKeys')

export const setSortKey = createAction<string>('images/setSortKey')
export const setSortDirection = createAction<'asc' | 'desc'>('images/setSortDirection')
export const setSortOption = createAction<SortKey | undefined>('images/setSortOption')

type Silent = { suppressToast?: boolean }
export const filterValueAdded = createAction<FilterChange & Silent>('images/filterValueAdded')
export const filterValueRemoved = createAction<FilterChange & Silent>('images/filterValueRemoved')
export const allButOneFilterSet = createAction<FilterChange & Silent>('images/allButOneFilterSet')
export const filterCleared = createAction<{ filterType: FilterType } & Silent>('images/filterCleared')
export const allFiltersCleared = createAction<Silent | undefined>('images/allFiltersCleared')
export const filtersReplaced = createAction<{ filters: Filters } & Silent>('images/filtersReplaced')
/**
 * Opens or closes the filter panel. While it is closed, the project shows unfiltered; its filters return when it opens.
 */
export const filtersOpenSet = createAction<boolean>('images/filtersOpenSet')
/** The program opens the filter panel by itself, because the photographer may want it now. */
export const filtersOffered = createAction('images/filtersOffered')
/** Restores filters, order and panel as the photographer left them. */
export const viewRestored = createAction<Partial<ImagesView>>('images/viewRestored')

interface FetchedImages {
  projectId: string
  images: AssetsDocument
  /** Ranks the new images. Absent while ranking is switched off. */
  rank?: RankNewImages
  /** Puts back what the photographer decided after the engine was asked. */
  keep?: (id: string, found: Partial<Asset>) => Partial<Asset>
}

export const imagesReducer = plainReducer(imagesInitialState, on => [
  on(projectActivated, (state, { id }) => {
    if (id !== state.projectId) return { ...imagesInitialState, projectId: id }
    return state.isReady ? { ...state, isReady: false } : state
  }),
  on(closeProject, (state, { id, isTabGone }) => (isTabGone && id === state.projectId ? imagesInitialState : state)),
  on(fetchImagesRequest, (state, { projectId, showLoadingSpinner = false }) =>
    projectId === state.projectId ? { ...state, imagesLoading: showLoadingSpinner } : state,
  ),
  on(imagesFetched, (state, fetched) =>
    fetched.projectId === state.projectId
      ? { ...state, imagesLoading: false, images: replaceImages(state.images, fetched) }
      : state,
  ),
  on(imagesRecalled, (state, { projectId, images }) =>
    projectId === state.projectId ? { ...state, imagesLoading: false, images } : state,
  ),
  on(imagesFetchFailed, (state, { projectId }) =>
    projectId === state.projectId ? { ...state, imagesLoading: false } : state,
  ),
  on(projectAssetsAdded, (state, { projectId, assets, included, rank }) => {
    if (projectId !== state.projectId) return state
    const fresh = new Map(assets.map(asset => [asset.id, asset]))
    for (const id of fresh.keys()) if (recordOf(state.images, id)) fresh.delete(id)
    const document = { data: [...fresh.values()], included }
    return withImages(state, addRecords(state.images, normalizeProjectAssets(document, rank).buckets.flat()))
  }),
  on(imagesDeleted, (state, { activeProjectId, assetIds }) => {
    if (activeProjectId !== state.projectId) return state
    const gone = new Set(assetIds)
    const left = keepRecords(state.images, image => !gone.has(image.id))
    return withImages(state, updateImages(left, newTops(state.images, gone)))
  }),
  on(imageAttributesUpdated, (state, updates) => withImages(state, updateImages(state.images, updates))),
  on(imagesMetadataChanged, (state, { update, trigger }) =>
    withImages(state, decideImages(state.images, update, trigger)),
  ),
  on(updateImageParam, (state, { id, key, value }) =>
    withImages(state, updateImages(state.images, [{ id, attributesToUpdate: { [key]: value } }])),
  ),
  on(resetImagesRatedWithKeys, state =>
    withImages(
      state,
      updateImages(
        state.images,
        state.images.buckets
          .flat()
          .filter(image => image.ratedWithKey)
          .map(({ id }) => ({ id, attributesToUpdate: { ratedWithKey: undefined } })),
      ),
    ),
  ),

  on(setSortKey, (state, sortKey) => ({ ...state, sortKey })),
  on(setSortDirection, (state, sortDirection) => ({ ...state, sortDirection })),
  on(setSortOption, (state, sortOption) => ({ ...state, sortOption })),

  on(filterValueAdded, (state, change) =>
    withFilter(state, change.filterType, addFilterValue(change, state.filters[change.filterType])),
  ),
  on(filterValueRemoved, (state, change) =>
    withFilter(state, change.filterType, removeFilterParam(change, state.filters[change.filterType])),
  ),
  on(allButOneFilterSet, (state, change) => withFilter(state, change.filterType, buildAllButOneFilter(change))),
  on(filterCleared, (state, { filterType }) => withFilter(state, filterType, undefined)),
  on(allFiltersCleared, state => ({ ...state, filters: noFilters })),
  on(filtersReplaced, (state, { filters }) => ({ ...state, filters })),
  on(openProjectReady, (state, { id, projectFilters }) =>
    id === state.projectId
      ? { ...state, isReady: true, filters: (projectFilters as Filters | undefined) ?? noFilters }
      : state,
  ),
  on(filtersOpenSet, withFiltersOpen),
  on(filtersOffered, state => withFiltersOpen(state, true)),
  on(viewRestored, (state, view) => ({ ...state, ...view })),
])

function withImages(state: ImagesState, images: Records<Asset>): ImagesState {
  return images === state.images ? state : { ...state, images }
}

/** Returns the images that replace deleted ones on top of their stacks: the same ones as in the engine. */
function newTops(images: Records<Asset>, gone: ReadonlySet<string>): ImageUpdate[] {
  return [...gone].flatMap(id => {
    const { duplicateMemberAssetIds = [] } = recordOf(images, id) ?? {}
    const members = duplicateMemberAssetIds.filter(member => !gone.has(member))
    if (!members[0]) return []
    return { id: members[0], attributesToUpdate: { isDuplicatePrimary: true, duplicateMemberAssetIds: members } }
  })
}

function withFiltersOpen(state: ImagesState, filtersOpen: boolean): ImagesState {
  if (filtersOpen === state.filtersOpen) return state
  const { filters, savedFilters } = state
  return filtersOpen
    ? { ...state, filtersOpen, filters: { ...filters, ...savedFilters }, savedFilters: noFilters }
    : { ...state, filtersOpen, filters: noFilters, savedFilters: filters }
}

function withFilter(state: ImagesState, type: FilterType, filter: Filter | undefined): ImagesState {
  const { [type]: _, ...others } = state.filters
  return { ...state, filters: filter ? { ...state.filters, [type]: filter } : others }
}

/** Returns the engine's new reading, with what only this page knows of the images. */
function replaceImages(former: Records<Asset>, { images, keep, rank }: FetchedImages): Records<Asset> {
  const read = editRecords(normalizeProjectAssets(images, rank), change => {
    for (let place = 0; place < images.data.length; place++)
      change(place, found => {
        const image = (keep?.(found.id, found) ?? found) as Asset
        const known = former.ids.length ? recordOf(former, found.id) : undefined
        if (!known) return image
        const { previewGeneratedAt, ratedWithKey } = known
        const next = { ...image, previewGeneratedAt, ratedWithKey }
        return isSameImage(known, next) ? known : next
      })
  })
  return withoutCopies(former, read)
}

function isSameImage(one: Asset, other: Asset): boolean {
  for (const key in other) {
    const [value, former] = [other[key as keyof Asset], one[key as keyof Asset]]
    if (value !== former && !(value && typeof value === 'object' && dequal(value, former))) return false
  }
  return true
}
