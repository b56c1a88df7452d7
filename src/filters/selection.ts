import { allPlaces, keepPlaces } from '../core/columns.ts'
import { memoize } from '../core/memoize.ts'
import { Order, placeOf, RecordList, type Records, recordAt } from '../core/records.ts'
import type { RootState } from '../core/store.ts'
import type { Asset } from '../images/model/image.ts'
import { selectActiveImageId, selectImagesById, selectSelectedImageIds } from '../images/select.ts'
import { selectIsZenModeOpen } from '../ui/modal/state.ts'
import { selectActiveImageIndex, selectDisplayedImages, selectDisplayedOrder, selectVisibleOrder } from './select.ts'

// Looking up thousands of selected images takes longer than one frame, so they are identified by their positions here.

/**
 * Positions of selections made with keys, which are already known. The same order can later hold other images, so `ids`
 * notes the images at that time.
 */
const known = new WeakMap<readonly string[], { ids: readonly string[]; order: Order; positions: Uint32Array }>()

function positionsIn(state: RootState, order: Order): Uint32Array {
  const selectedIds = selectSelectedImageIds(state)
  const found = known.get(selectedIds)
  const { ids } = selectImagesById(state)
  if (found?.order === order && found.ids === ids) return found.positions
  const positions = Uint32Array.from(
    selectedIds.map(id => order.positionOf(placeOf({ ids }, id) ?? -1)).filter(position => position >= 0),
  ).sort()
  known.set(selectedIds, { ids, order, positions })
  return positions
}

/** Returns the positions of the selected images in the current view, in ascending order. */
export const selectSelectedPositions = (state: RootState): Uint32Array =>
  positionsIn(state, selectDisplayedOrder(state))

/** Whether a position is in a sorted list. */
export const includesPosition = (positions: Uint32Array, position: number): boolean =>
  positions[firstIndexFrom(positions, position)] === position

/** Returns the index of the first of the sorted positions that is not before `position`. */
export function firstIndexFrom(positions: Uint32Array, position: number): number {
  let low = 0
  let high = positions.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (positions[middle]! < position) low = middle + 1
    else high = middle
  }
  return low
}

const atPositions = memoize((images: Records<Asset>, { places }: Order, positions: Uint32Array) => {
  return new RecordList(images, new Order(positions.map(position => places[position]!)))
})
/** Returns the selected images that pass the filters, in order. Survey mode compares these. */
export function selectSelectedVisibleImages(state: RootState): RecordList<Asset> {
  const order = selectVisibleOrder(state)
  return atPositions(selectImagesById(state), order, positionsIn(state, order))
}

/**
 * Returns the images that keys and menus change: only those that are visible. Filters can hide selected images, and
 * full screen shows only one. No key may change a photograph that the photographer cannot see.
 */
export function visibleSelectedImages(state: RootState): Asset[] {
  const { records, order } = selectDisplayedImages(state)
  const ids = selectIsZenModeOpen(state) ? [selectActiveImageId(state) ?? ''] : selectSelectedImageIds(state)
  const images: Asset[] = []
  for (const id of ids) {
    const place = placeOf(records, id) ?? -1
    if (order.positionOf(place) >= 0) images.push(recordAt(records, place)!)
  }
  return images
}

const idsAt = memoize((ids: readonly string[], order: Order, positions: Uint32Array): readonly string[] => {
  const selectedIds = Array.from(positions, position => ids[order.places[position]!]!)
  known.set(selectedIds, { ids, order, positions })
  return selectedIds
})
/** Returns the ids of the images at some positions of the current view, in order to select them. */
export const idsAtPositions = (state: RootState, positions: Uint32Array): readonly string[] =>
  idsAt(selectImagesById(state).ids, selectDisplayedOrder(state), positions)

export const selectAreAllImagesSelected = (state: RootState): boolean =>
  selectSelectedPositions(state).length === selectDisplayedOrder(state).places.length

// -------------------------------------------------------------------------------------- inverting the selection

const others = memoize((selected: Uint32Array, count: number): Uint32Array => {
  const isSelected = new Uint8Array(count)
  for (const position of selected) isSelected[position] = 1
  return keepPlaces(allPlaces(count), position => !isSelected[position])
})
const selectOtherPositions = (state: RootState) =>
  others(selectSelectedPositions(state), selectDisplayedOrder(state).places.length)

/** Returns the displayed images that are not selected. */
export const selectInvertedSelectionIds = (state: RootState): readonly string[] =>
  idsAtPositions(state, selectOtherPositions(state))

/**
 * Returns the image that becomes active when the selection is inverted: the next one that was not selected, or else the
 * first one.
 */
export function selectInvertedSelectionActiveId(state: RootState): string | undefined {
  const from = selectActiveImageIndex(state) ?? 0
  const at = selectOtherPositions(state).findIndex(position => position >= from)
  return selectInvertedSelectionIds(state)[Math.max(0, at)]
}
