/*
 * Changes which images of the current view are selected, for keys and commands that act on the
 * selection as a whole. The work is done on positions in the displayed order, which are turned
 * into image ids just before they are stored. Where the active image has to change too, the new
 * ids go through `showImage` together with it; otherwise only the selection is dispatched.
 */
import { allPlaces } from '../core/columns.ts'
import { appStore } from '../core/store.ts'
import { selectActiveImageIndex, selectDisplayedImages } from '../filters/select.ts'
import {
  idsAtPositions,
  selectInvertedSelectionActiveId,
  selectInvertedSelectionIds,
  selectSelectedPositions,
} from '../filters/selection.ts'
import { gridColumnCount } from '../images/navigation.ts'
import { selectActiveImageId, selectFinElementSelected, selectImage } from '../images/select.ts'
import { setSelectedImageIds } from '../images/viewer.ts'
import { changedEnd, growSelection, type SelectionStep } from './model/growSelection.ts'
import { showImage } from './moves.ts'
import { scrollToIndexTriggered } from './navigation.ts'

/** Grows or shrinks the selection after Shift and an arrow key. The active image stays the same. */
export function selectTo(step: SelectionStep): void {
  const state = appStore.getState()
  const images = selectDisplayedImages(state)
  if (selectFinElementSelected(state) || !images.length) return
  const before = selectSelectedPositions(state)
  const view = { count: images.length, columns: gridColumnCount.current }
  // Without an active image, the step starts from position 0. The column count is read at the
  // moment of the key press, so it fits the grid as it is then.
  const after = growSelection(step, before, selectActiveImageIndex(state) ?? 0, view)
  const end = changedEnd(before, after)
  // With no changed end and as many images as before, the step had no effect, so neither the
  // selection nor the scroll position is touched. If only the end is missing, the selection is
  // stored without scrolling.
  if (end === undefined && after.length === before.length) return
  select(after, 'key_press')
  if (end !== undefined) scrollToIndexTriggered.send(end, images.at(end)?.sceneId)
}

export function selectAllImages(trigger: string): void {
  const state = appStore.getState()
  const images = selectDisplayedImages(state)
  const all = allPlaces(images.length)
  // In an empty view this is undefined, and neither branch below runs.
  const last = images.at(images.length - 1)
  // With the fin element selected there is no plain change of selection: the last image is shown
  // and all ids go along with it.
  if (last && selectFinElementSelected(state)) showImage(last, trigger, 'adhoc', idsAtPositions(state, all))
  else if (last) select(all, trigger)
}

export function selectActiveImageOnly(trigger: string): void {
  const id = selectActiveImageId(appStore.getState())
  if (id !== null) appStore.dispatch(setSelectedImageIds({ value: [id], trigger }))
}

/** Selects the images that were not selected, and shows the next of them. */
export function invertSelection(trigger: string): void {
  const state = appStore.getState()
  const next = selectImage(state, selectInvertedSelectionActiveId(state) ?? '')
  if (next) showImage(next, trigger, 'adhoc', selectInvertedSelectionIds(state))
}

/**
 * Positions mean something only in the order they were taken from. The state is read again here,
 * so callers must not dispatch anything that changes the view between finding the positions and
 * this call.
 */
function select(positions: Uint32Array, trigger: string): void {
  appStore.dispatch(setSelectedImageIds({ value: idsAtPositions(appStore.getState(), positions), trigger }))
}
