/*
 * Keeps the selection in step with a side-by-side comparison of photographs. Each function reads
 * the store at the moment of the call, derives the new ids from what is visible, and dispatches at
 * most one action. Removing the active photograph goes through the activation helper, so the new
 * active photograph and the reduced selection travel together.
 */
import { keepPlaces } from '../../core/columns.ts'
import { placeOf } from '../../core/records.ts'
import { appStore } from '../../core/store.ts'
import { selectVisibleOrder } from '../../filters/select.ts'
import { selectSelectedVisibleImages } from '../../filters/selection.ts'
import { selectActiveImageId, selectImagesById, selectSceneGroups } from '../../images/select.ts'
import { setActiveImageId, setSelectedImageIds } from '../../images/viewer.ts'

/** Selects the whole scene if the comparison was opened for a single photograph. */
export function widenToScene(): void {
  const state = appStore.getState()
  const images = selectImagesById(state)
  const { of } = selectSceneGroups(state)
  const place = placeOf(images, selectActiveImageId(state) ?? '')
  // A value of -1 stands for no scene, either because the active photograph is not among the
  // images or because it has no scene number. The selection then stays as it is.
  const scene = place === undefined ? -1 : (of[place] ?? -1)
  if (selectSelectedVisibleImages(state).length > 1 || scene < 0) return
  const places = keepPlaces(selectVisibleOrder(state).places, other => of[other] === scene)
  const value = Array.from(places, other => images.ids[other]!)
  if (value.length > 1) appStore.dispatch(setSelectedImageIds({ value, trigger: 'adhoc' }))
}

/**
 * Removes a photograph from the comparison. One of the others takes its place as the active one. The last photograph
 * cannot be removed.
 */
export function removeFromSurvey(id: string, trigger: 'key_press' | 'click'): void {
  const state = appStore.getState()
  const surveyed = Array.from(selectSelectedVisibleImages(state), image => image.id)
  const at = surveyed.indexOf(id)
  const left = surveyed.filter(other => other !== id)
  if (!left.length || at < 0) return
  // With a, b, c and b active, removing b gives at = 1 and left = a, c, so c becomes active.
  // Removing an active c gives at = 2, capped to 1, so b does.
  if (selectActiveImageId(state) !== id) appStore.dispatch(setSelectedImageIds({ value: left, trigger }))
  else activate(left[Math.min(at, left.length - 1)]!, trigger, 'adhoc', left)
}

export function activate(
  value: string,
  trigger: 'key_press' | 'click' | 'adhoc',
  navigationType: 'next_prev' | 'adhoc',
  selection?: readonly string[],
): void {
  appStore.dispatch(setActiveImageId({ value, trigger, navigationType, maintainSelection: true, selection }))
}
