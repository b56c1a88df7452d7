import { appStore } from '../core/store.ts'
import { selectActiveImageIndex, selectDisplayedImages, selectSelectedVisibleImages } from '../filters/select.ts'
import type { Asset } from './model/image.ts'
import { type NavigationTarget, resolveNavigationTarget } from './model/navigation.ts'
import { stage } from './pictures/stage.ts'
import { type NavigationType, setActiveImageId } from './state.ts'

const navigationTypes: Partial<Record<NavigationTarget, NavigationType>> = {
  NEXT_SCENE: 'between_scenes',
  PREVIOUS_SCENE: 'between_scenes',
  NEXT_IMAGE_LOOP_IN_SCENE: 'in_scene',
  PREVIOUS_IMAGE_LOOP_IN_SCENE: 'in_scene',
  NEXT_SELECTED_IMAGE: 'in_selection',
  PREVIOUS_SELECTED_IMAGE: 'in_selection',
}

/** Carries out a navigation command of the keyboard. */
export function moveTo(target: NavigationTarget): void {
  const state = appStore.getState()
  const images = selectDisplayedImages(state)
  const index = selectActiveImageIndex(state)
  const next =
    index === null ? 0 : resolveNavigationTarget(target, images, index, false, selectSelectedVisibleImages(state))
  const image = next === null ? undefined : images.at(next)
  if (image) showImage(image, 'key_press', navigationTypes[target] ?? 'next_prev')
}

/** The picture is on the screen before the store hears of it. */
export function showImage(
  image: Asset,
  trigger: string,
  navigationType: NavigationType = 'adhoc',
  selection?: readonly string[],
): void {
  stage.show(image)
  appStore.dispatch(
    setActiveImageId({
      value: image.id,
      trigger,
      navigationType,
      maintainSelection: navigationType === 'in_selection',
      selection,
    }),
  )
}
