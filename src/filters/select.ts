import { collapseDuplicateStacks, indexStarts, type Stacks } from '../assessments/model/stacks.ts'
import { selectShownStacks, selectStacks } from '../assessments/select/stacks.ts'
import { type Groups, keepPlaces } from '../core/columns.ts'
import { Order, placeOf, RecordList, type Records } from '../core/records.ts'
import { remember } from '../core/remember.ts'
import { routes } from '../core/routes.ts'
import type { RootState } from '../core/store.ts'
import { selectRoute } from '../core/surroundings.ts'
import type { Asset } from '../images/model/image.ts'
import {
  selectActiveImageId,
  selectAllImages,
  selectImagesById,
  selectKeptPlaces,
  selectSceneGroups,
} from '../images/select.ts'
import { selectPassing } from './inForce.ts'
import type { SceneList } from './model/scenes.ts'
import { selectEffectiveSortOption, selectOrderOfAll, selectSortOption } from './order.ts'
import { selectRankedFilteredScenes, selectSortedScenes } from './sceneLists.ts'

// Everything here is computed by place over the whole project and keeps its reference until it really changes: a
// rating that no filter looks at leaves every order as it was.

const filtered = remember((order: Uint32Array, passing: Uint8Array | null) =>
  passing ? keepPlaces(order, place => passing[place] === 1) : order,
)
const collapsed = remember(collapseDuplicateStacks)
const visible = orderOf()

function selectSortedFilteredPlaces(state: RootState): Uint32Array {
  if (selectSortOption(state) === 'sceneRank') return selectRankedFilteredScenes(state).order.places
  return filtered(selectOrderOfAll(state, selectEffectiveSortOption(state)), selectPassing(state))
}
export const selectVisibleOrder = (state: RootState): Order =>
  visible(collapsed(selectSortedFilteredPlaces(state), selectShownStacks(state)))

const listOf = () => remember((images: Records<Asset>, order: Order) => new RecordList(images, order))
const visibleImages = listOf()
const displayedImages = listOf()

/** What loupe, grid and filmstrip show and walk. */
export const selectVisibleImages = (state: RootState): RecordList<Asset> =>
  visibleImages(selectImagesById(state), selectVisibleOrder(state))
export const selectHasVisibleImages = (state: RootState) => selectVisibleOrder(state).places.length > 0
/** Before stacks are collapsed. */
export const selectSortedFilteredImageCount = (state: RootState) => selectSortedFilteredPlaces(state).length

export const selectIsScenesView = (state: RootState) => selectRoute(state) === routes.projectOpenScenesView

const sceneOrder = remember((list: SceneList, kept: readonly number[]) => list.imagesOrder(kept), sameOrder)
/** Keeps its reference while the same images stand in the same order, whatever else changes about them. */
export const selectDisplayedOrder = (state: RootState): Order =>
  selectIsScenesView(state) ? sceneOrder(selectSortedScenes(state), selectKeptPlaces(state)) : selectVisibleOrder(state)

/** What the current view shows and the keys walk. */
export const selectDisplayedImages = (state: RootState): RecordList<Asset> =>
  displayedImages(selectImagesById(state), selectDisplayedOrder(state))

const listed = remember((ids: readonly string[], order: Order) => new RecordList<Asset>({ ids, buckets: [] }, order))
/** Which of them stands where, and nothing else about them: it keeps its reference at a rating. */
export const selectDisplayedList = (state: RootState): Pick<RecordList<Asset>, 'length' | 'idAt' | 'indexOf'> =>
  listed(selectImagesById(state).ids, selectDisplayedOrder(state))

const idsOf = () => remember((ids: readonly string[], places: Uint32Array) => Array.from(places, place => ids[place]!))
const displayedIds = idsOf()
const unfilteredIds = idsOf()
export const selectDisplayedImageIds = (state: RootState): readonly string[] =>
  displayedIds(selectImagesById(state).ids, selectDisplayedOrder(state).places)

const activeIndex = remember((ids: readonly string[], order: Order, id: string | null): number | null => {
  const place = id === null ? undefined : placeOf({ ids }, id)
  const index = place === undefined ? -1 : order.positionOf(place)
  return index < 0 ? null : index
})
/** null when the active image is not shown. */
export const selectActiveImageIndex = (state: RootState): number | null =>
  activeIndex(selectImagesById(state).ids, selectDisplayedOrder(state), selectActiveImageId(state))

// ------------------------------------------------------------------------------------------- numbers beside the images

export interface IndexRange {
  startIndex: number
  endIndex: number
}
const indexRanges = remember((visible: Order, filtered: Uint32Array, stacks: Stacks | null) => {
  const starts = stacks?.count ? indexStarts(visible.places, filtered, stacks) : null
  return {
    at: (position: number): IndexRange =>
      starts
        ? { startIndex: starts[position]!, endIndex: starts[position + 1]! - 1 }
        : { startIndex: position + 1, endIndex: position + 1 },
  }
})
/** The numbers that each visible image covers, from 1: a collapsed stack covers one for each image behind it. */
export const selectImageIndexRanges = (state: RootState): { at(position: number): IndexRange } =>
  indexRanges(selectVisibleOrder(state), selectSortedFilteredPlaces(state), selectShownStacks(state))

// ------------------------------------------------------------------------------------------- what could be shown

const allStacked = remember(collapseDuplicateStacks)
const inScenes = remember((places: Uint32Array, { of }: Groups) => keepPlaces(places, place => of[place]! >= 0))
/** One image of each stack, in the engine's order, whatever the filters say. */
export const selectStackedPlaces = (state: RootState): Uint32Array =>
  allStacked(selectAllImages(state).order.places, selectStacks(state))

/** Every image that the current view could show without filters. */
export function selectUnfilteredDisplayedImageIds(state: RootState): readonly string[] {
  const places = selectStackedPlaces(state)
  const shown = selectIsScenesView(state) ? inScenes(places, selectSceneGroups(state)) : places
  return unfilteredIds(selectImagesById(state).ids, shown)
}

/** The same places in the same order stay one order: lists then have nothing to draw. */
function orderOf() {
  return remember((places: Uint32Array) => new Order(places), sameOrder)
}
function sameOrder({ places: a }: Order, { places: b }: Order): boolean {
  if (a.length !== b.length) return false
  for (let position = 0; position < a.length; position++) if (a[position] !== b[position]) return false
  return true
}
