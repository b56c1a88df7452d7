import { dequal } from 'dequal'
import { keepPlaces } from '../../core/columns.ts'
import { placeOf } from '../../core/records.ts'
import { appStore } from '../../core/store.ts'
import { selectVisibleImages, selectVisibleOrder } from '../../filters/select.ts'
import { selectSelectedVisibleImages } from '../../filters/selection.ts'
import {
  selectActiveImageId,
  selectImagesById,
  selectSceneGroups,
  selectSelectedImageIds,
} from '../../images/select.ts'
import { setActiveImageId, setSelectedImageIds } from '../../images/viewer.ts'

/**
 * Whoever compares a single photograph means its scene. Gives what ends it: nobody has selected the scene, so that the next
 * star would go to all of it unseen. What the photographer selects meanwhile stays.
 */
export function widenToScene(): (() => void) | undefined {
  const state = appStore.getState()
  const images = selectImagesById(state)
  const { of } = selectSceneGroups(state)
  const place = placeOf(images, selectActiveImageId(state) ?? '')
  const scene = place === undefined ? -1 : (of[place] ?? -1)
  if (selectSelectedImageIds(state).length > 1 || scene < 0) return
  const places = keepPlaces(selectVisibleOrder(state).places, other => of[other] === scene)
  const value = Array.from(places, other => images.ids[other]!)
  if (value.length < 2) return
  appStore.dispatch(setSelectedImageIds({ value, trigger: 'adhoc' }))
  return () => {
    const state = appStore.getState()
    const active = selectActiveImageId(state)
    const visible = selectVisibleImages(state) // a filter may have taken some of them
    const left = value.filter(id => visible.indexOf(id) >= 0)
    if (active && dequal(selectSelectedImageIds(state), left))
      appStore.dispatch(setSelectedImageIds({ value: [active], trigger: 'adhoc' }))
  }
}

/** The others stay, and one of them becomes active in its place. The last one stays, too. */
export function removeFromSurvey(id: string, trigger: 'key_press' | 'click'): void {
  const state = appStore.getState()
  const surveyed = Array.from(selectSelectedVisibleImages(state), image => image.id)
  const at = surveyed.indexOf(id)
  const left = surveyed.filter(other => other !== id)
  if (!left.length || at < 0) return
  appStore.dispatch(setSelectedImageIds({ value: left, trigger }))
  if (selectActiveImageId(state) === id) activate(left[Math.min(at, left.length - 1)]!, trigger, 'adhoc')
}

export function activate(
  value: string,
  trigger: 'key_press' | 'click' | 'adhoc',
  navigationType: 'next_prev' | 'adhoc',
): void {
  appStore.dispatch(setActiveImageId({ value, trigger, navigationType, maintainSelection: true }))
}
