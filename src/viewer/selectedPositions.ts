import { placeOf } from '../core/records.ts'
import type { RootState } from '../core/store.ts'
import { selectDisplayedOrder } from '../filters/select.ts'
import { selectImagesById, selectSelectedImageIds } from '../images/select.ts'

/** To look up thousands of images takes longer than a frame: what keys have selected is known by its positions. */
const known = new WeakMap<readonly string[], { order: object; positions: Uint32Array }>()

/** Where the selected images stand in the current view, in its order. */
export function selectSelectedPositions(state: RootState): Uint32Array {
  const selectedIds = selectSelectedImageIds(state)
  const order = selectDisplayedOrder(state)
  const found = known.get(selectedIds)
  if (found?.order === order) return found.positions
  const images = selectImagesById(state)
  const positions = Uint32Array.from(
    selectedIds.map(id => order.positionOf(placeOf(images, id) ?? -1)).filter(position => position >= 0),
  ).sort()
  known.set(selectedIds, { order, positions })
  return positions
}

/** The images at some positions of the current view, to be selected. */
export function idsAtPositions(state: RootState, positions: Uint32Array): readonly string[] {
  const { ids } = selectImagesById(state)
  const order = selectDisplayedOrder(state)
  const selectedIds = Array.from(positions, position => ids[order.places[position]!]!)
  known.set(selectedIds, { order, positions })
  return selectedIds
}
