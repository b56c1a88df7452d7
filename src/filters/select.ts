import type { HighlightSets } from '../assessments/model/highlights.ts'
import { collapseStacks, indexStarts, type Stacks } from '../assessments/model/stacks.ts'
import { selectImagePersonMap, selectPeopleData } from '../assessments/people.ts'
import { selectShootHighlightSets } from '../assessments/select/highlights.ts'
import { selectStacks } from '../assessments/select/stacks.ts'
import { selectDefaultSortOrder } from '../commands/select.ts'
import { type Groups, keepPlaces, type Members, membersOf, numberColumn, textColumn } from '../core/columns.ts'
import { Order, placeOf, RecordList, type Records } from '../core/records.ts'
import { remember } from '../core/remember.ts'
import type { RootState } from '../core/store.ts'
import { selectRoute } from '../core/surroundings.ts'
import { ProjectStatus } from '../projects/model/project.ts'
import type { Asset } from '../viewer/model/image.ts'
import {
  selectActiveImageId,
  selectAllImages,
  selectImagesById,
  selectImagesProject,
  selectSceneGroups,
  selectSelectedImageIds,
} from '../viewer/select.ts'
import { selectEffectiveFilters } from './inForce.ts'
import type { Filters } from './model/filter.ts'
import { buildFilterPredicate, type FilterContext, type ImagePredicate } from './model/predicate.ts'
import { collapseScenes, groupImagesIntoScenes, rankMembers, type SceneList } from './model/scenes.ts'
import { directionless, orderByName, orderByValue, type SortKey, sortValueOf } from './model/sort.ts'

// Everything here is computed by place over the whole project and keeps its reference until it really changes: a
// rating that no filter looks at leaves every order as it was.

// ------------------------------------------------------------------------------------------- what passes the filters

const predicate = remember(
  (
    filters: Filters,
    projectPath: string | undefined,
    imagePersons: FilterContext['imagePersons'],
    highlights: HighlightSets | undefined,
  ) => (Object.keys(filters).length ? buildFilterPredicate(filters, { projectPath, imagePersons, highlights }) : null),
)
/** null without any filter. What no filter looks at is left out: it could only make all images be tested again. */
export function selectFilterPredicate(state: RootState): ImagePredicate | null {
  const filters = selectEffectiveFilters(state)
  return predicate(
    filters,
    filters.SHOW_BY_FOLDER && selectImagesProject(state)?.path,
    filters.SHOW_BY_PERSON && selectPeopleData(state) ? selectImagePersonMap(state) : undefined,
    filters.SHOW_BY_FIRST_PASS_PLUS && selectShootHighlightSets(state),
  )
}
const passing = numberColumn<Asset, ImagePredicate, Uint8Array>(Uint8Array, (image, passes) => (passes(image) ? 1 : 0))
/** By place; null while all pass. */
export function selectPassing(state: RootState): Uint8Array | null {
  const passes = selectFilterPredicate(state)
  return passes && passing(selectImagesById(state), passes)
}

// ------------------------------------------------------------------------------------------- orders of all images

export const selectSortOption = (state: RootState): SortKey => state.images.sortOption || selectDefaultSortOrder(state)

const isMetadataRead = (state: RootState) => !!((selectImagesProject(state)?.status ?? 0) & ProjectStatus.MetadataRead)
const hasPseudoCaptureTimes = (state: RootState) => selectImagesById(state).buckets[0]?.[0]?.pseudoCaptureIndex != null

/** While capture times are being read, the order that the engine guessed stands in for them, else the file names. */
export function selectCaptureTimeSortField(state: RootState): 'captureTimestamp' | 'pseudoCaptureIndex' | 'filename' {
  if (isMetadataRead(state)) return 'captureTimestamp'
  return hasPseudoCaptureTimes(state) ? 'pseudoCaptureIndex' : 'filename'
}
export const selectEffectiveSortOption = (state: RootState): SortKey => known(state, selectSortOption(state))

function known(state: RootState, key: SortKey): SortKey {
  if (directionless(key) !== 'captureTime' || isMetadataRead(state)) return key
  if (!hasPseudoCaptureTimes(state)) return 'filename'
  return key === 'captureTime' ? 'pseudoCaptureTime' : 'pseudoCaptureTimeReverse'
}

const filenames = textColumn((image: Asset) => image.filename)
const values = {
  sceneRank: numberColumn<Asset, undefined, Float64Array>(Float64Array, sortValueOf.sceneRank),
  captureTime: numberColumn<Asset, undefined, Float64Array>(Float64Array, sortValueOf.captureTime),
  pseudoCaptureTime: numberColumn<Asset, undefined, Float64Array>(Float64Array, sortValueOf.pseudoCaptureTime),
}
const orders = {
  filename: remember(orderByName),
  captureTime: remember(orderByValue),
  pseudoCaptureTime: remember(orderByValue),
  sceneRank: remember(orderByValue),
}
const reversed = remember((order: Uint32Array) => order.toReversed())

/** The places of all images, filters and scenes aside. */
function orderOfAll(images: Records<Asset>, key: SortKey): Uint32Array {
  const direct = directionless(key)
  const names = filenames(images, undefined)
  const order =
    direct === 'filename' ? orders.filename(names) : orders[direct](values[direct](images, undefined), names)
  return key === direct ? order : reversed(order)
}

// ------------------------------------------------------------------------------------------- scenes

/** Scenes would change places with each time that is read: until all are, the same order stands in for them. */
const selectChronologicalOrder = (state: RootState): Uint32Array =>
  orderOfAll(selectImagesById(state), known(state, 'captureTime'))

const chronological = remember(membersOf)
const ranked = remember(rankMembers)
const inViewOrder = remember(membersOf)

/** The images of each scene in the order that the sort option gives them. */
function selectSceneMembers(state: RootState, key: SortKey) {
  const images = selectImagesById(state)
  const groups = selectSceneGroups(state)
  const inTime = chronological(groups, selectChronologicalOrder(state))
  if (key === 'captureTime') return inTime
  if (key === 'sceneRank') return ranked(groups, inTime, values.sceneRank(images, undefined))
  return inViewOrder(groups, orderOfAll(images, key))
}

function sceneListSelector() {
  const group = remember(
    (ids: readonly string[], groups: Groups, order: Uint32Array, members: Members, passing: Uint8Array | null) =>
      groupImagesIntoScenes({ ids, scenes: groups, order, members, passing }),
  )
  return (state: RootState, key: SortKey): SceneList => {
    const order = selectChronologicalOrder(state)
    const members = selectSceneMembers(state, key)
    return group(selectImagesById(state).ids, selectSceneGroups(state), order, members, selectPassing(state))
  }
}
const filteredScenes = sceneListSelector()
const rankedScenes = sceneListSelector()
const sortedScenes = sceneListSelector()
const collapsedScenes = remember(collapseScenes)
const allScenes = remember((ids: readonly string[], groups: Groups, order: Uint32Array) =>
  groupImagesIntoScenes({ ids, scenes: groups, order, members: membersOf(groups, order), passing: null }),
)
/** All images by scene, in the engine's order. */
export const selectAllScenes = (state: RootState): SceneList =>
  allScenes(selectImagesById(state).ids, selectSceneGroups(state), selectAllImages(state).order.places)

/** The passing images by scene, in the order in which they were taken. */
export const selectFilteredScenes = (state: RootState) => filteredScenes(state, 'captureTime')
export const selectRankedFilteredScenes = (state: RootState) => rankedScenes(state, 'sceneRank')
/** What the scenes view shows: sorted within each scene, one image of each stack. */
export const selectSortedScenes = (state: RootState): SceneList =>
  collapsedScenes(sortedScenes(state, selectSortOption(state)), selectStacks(state))

// ------------------------------------------------------------------------------------------- what is shown

const filtered = remember((order: Uint32Array, passing: Uint8Array | null) =>
  passing ? keepPlaces(order, place => passing[place] === 1) : order,
)
const collapsed = remember(collapseStacks)
const visible = remember((places: Uint32Array) => new Order(places))

function selectSortedFilteredPlaces(state: RootState): Uint32Array {
  if (selectSortOption(state) === 'sceneRank') return selectRankedFilteredScenes(state).order.places
  return filtered(orderOfAll(selectImagesById(state), selectEffectiveSortOption(state)), selectPassing(state))
}
const selectVisibleOrder = (state: RootState): Order =>
  visible(collapsed(selectSortedFilteredPlaces(state), selectStacks(state)))

const listOf = () => remember((images: Records<Asset>, order: Order) => new RecordList(images, order))
const visibleImages = listOf()
const displayedImages = listOf()
const selectedImages = listOf()

/** What loupe, grid and filmstrip show and walk. */
export const selectVisibleImages = (state: RootState): RecordList<Asset> =>
  visibleImages(selectImagesById(state), selectVisibleOrder(state))
export const selectHasVisibleImages = (state: RootState) => selectVisibleOrder(state).places.length > 0
/** Before stacks are collapsed. */
export const selectSortedFilteredImageCount = (state: RootState) => selectSortedFilteredPlaces(state).length

export const selectIsScenesView = (state: RootState) => selectRoute(state) === '/project/scenes'

const sceneOrder = remember((list: SceneList) => list.imagesOrder())
/** Keeps its reference while the same images stand in the same order, whatever else changes about them. */
export const selectDisplayedOrder = (state: RootState): Order =>
  selectIsScenesView(state) ? sceneOrder(selectSortedScenes(state)) : selectVisibleOrder(state)

/** What the current view shows and the keys walk. */
export const selectDisplayedImages = (state: RootState): RecordList<Asset> =>
  displayedImages(selectImagesById(state), selectDisplayedOrder(state))

const idsOf = () => remember((ids: readonly string[], places: Uint32Array) => Array.from(places, place => ids[place]!))
const displayedIds = idsOf()
const unfilteredIds = idsOf()
export const selectDisplayedImageIds = (state: RootState): readonly string[] =>
  displayedIds(selectImagesById(state).ids, selectDisplayedOrder(state).places)

/** null when the active image is not shown. */
export function selectActiveImageIndex(state: RootState): number | null {
  const id = selectActiveImageId(state)
  const place = id === null ? undefined : placeOf(selectImagesById(state), id)
  const index = place === undefined ? -1 : selectDisplayedOrder(state).positionOf(place)
  return index < 0 ? null : index
}

const selectedOrder = remember((ids: readonly string[], selected: readonly string[], visible: Order) => {
  const positions = selected.map(id => visible.positionOf(placeOf({ ids }, id) ?? -1)).filter(position => position >= 0)
  return new Order(
    Uint32Array.from(positions)
      .sort()
      .map(position => visible.places[position]!),
  )
})
/** The selected images that are visible, in visible order. */
export const selectSelectedVisibleImages = (state: RootState): RecordList<Asset> => {
  const images = selectImagesById(state)
  const order = selectedOrder(images.ids, selectSelectedImageIds(state), selectVisibleOrder(state))
  return selectedImages(images, order)
}

// ------------------------------------------------------------------------------------------- numbers beside the images

export interface IndexRange {
  startIndex: number
  endIndex: number
}
const indexRanges = remember((ids: readonly string[], visible: Order, filtered: Uint32Array, stacks: Stacks | null) => {
  const starts = indexStarts(visible.places, filtered, stacks)
  return {
    get(id: string): IndexRange | undefined {
      const position = visible.positionOf(placeOf({ ids }, id) ?? -1)
      return position < 0 ? undefined : { startIndex: starts[position]!, endIndex: starts[position + 1]! - 1 }
    },
  }
})
/** The numbers that a visible image covers, from 1: a collapsed stack covers one for each image behind it. */
export const selectImageIndexRanges = (state: RootState): { get(id: string): IndexRange | undefined } =>
  indexRanges(
    selectImagesById(state).ids,
    selectVisibleOrder(state),
    selectSortedFilteredPlaces(state),
    selectStacks(state),
  )

// ------------------------------------------------------------------------------------------- what could be shown

const allStacked = remember(collapseStacks)
const inScenes = remember((places: Uint32Array, { of }: Groups) => keepPlaces(places, place => of[place]! >= 0))
/** One image of each stack, in the engine's order, whatever the filters say. */
export const selectStackedPlaces = (state: RootState): Uint32Array =>
  allStacked(selectAllImages(state).order.places, selectStacks(state))
const stackedOrder = remember((places: Uint32Array) => new Order(places))
const stackedImages = listOf()
export const selectStackedImages = (state: RootState): RecordList<Asset> =>
  stackedImages(selectImagesById(state), stackedOrder(selectStackedPlaces(state)))

/** Every image that the current view could show without filters. */
export function selectUnfilteredDisplayedImageIds(state: RootState): readonly string[] {
  const places = selectStackedPlaces(state)
  const shown = selectIsScenesView(state) ? inScenes(places, selectSceneGroups(state)) : places
  return unfilteredIds(selectImagesById(state).ids, shown)
}
