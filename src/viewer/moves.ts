import { afterPaint, afterStep, finishNow } from '../core/afterPaint.ts'
import { heldKey } from '../core/heldKey.ts'
import { placeOf, type RecordList } from '../core/records.ts'
import { appStore } from '../core/store.ts'
import { findImageWithoutScene, selectSceneIndex } from '../filters/scenes.ts'
import { selectActiveImageIndex, selectDisplayedImages, selectHasVisibleImages } from '../filters/select.ts'
import { selectSelectedPositions } from '../filters/selection.ts'
import { sceneShortcutsUsedOnce } from '../guidance/promptTracking.ts'
import { overlayPendingUpdates } from '../images/imageUpdates.ts'
import type { Asset } from '../images/model/image.ts'
import type { NavigationType } from '../images/navigation.ts'
import { gridColumnCount } from '../images/navigation.ts'
import { hasAssessments, selectFinElementSelected } from '../images/select.ts'
import { isStep, setActiveImageId, setFinElementSelected } from '../images/viewer.ts'
import { stage } from '../pictures/stage.ts'
import { selectAreScenesReady } from '../projects/select.ts'
import { selectAddStyleForLargePicture } from '../styles/select.ts'
import { hideModal, selectIsZenModeOpen } from '../ui/modal/state.ts'
import {
  type NavigationTarget,
  resolveFromEnd,
  resolveNavigationTarget,
  sceneNavigationTargets,
  skipImagesWithoutScene,
} from './model/navigation.ts'
import { noteSceneTransition, pendingMove, setPendingMove } from './navigation.ts'
import { showPlaceInSceneToast, showScenesUnavailableToast, showSceneToast } from './sceneTexts.ts'
import { selectIsMainPictureThere } from './select.ts'
import { viewerToastHandle } from './viewerToast.ts'
import { imageUpdates } from './workflows/engineFindings.ts'

/** How long a held key waits for a photograph that does not load. */
const PATIENCE_MS = 1000
let movedAt = 0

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
  if (!images.length) return
  const onScreen = indexOnScreen(images)
  const isAtEnd = onScreen === null && selectFinElementSelected(state)
  const index = isAtEnd ? positionOfEnd(images) - 1 : (onScreen ?? selectActiveImageIndex(state))
  const navigationType = navigationTypes[target] ?? 'next_prev'
  const selected = navigationType === 'in_selection' ? selectSelectedPositions(state) : undefined
  const hasEnd = selectIsMainPictureThere(state)
  const first =
    index === null
      ? 0
      : isAtEnd
        ? resolveFromEnd(target, images, index, place => hasArrived(images.idAt(place)!))
        : resolveNavigationTarget(target, images, index, hasEnd, selected, gridColumnCount.current)
  const isSceneMove = navigationType === 'between_scenes'
  const next =
    isSceneMove && first !== null ? skipImagesWithoutScene(target, images, first, hasEnd, staysWithoutScene) : first
  const image = next === null ? undefined : images.at(next)
  const isWithoutScene = isSceneMove && image && image.sceneId == null
  const awaited = isWithoutScene ? image : next !== null && findSkippedImage(target, images, index, image)
  if (awaited) {
    if (showFoundScene(awaited)) moveTo(index === null ? 'FIRST_IMAGE' : target)
    return
  }
  if (hasEnd && next === images.length) {
    if (isAtEnd || heldKey.isRepeating) return // a held key stops at the last photograph
    viewerToastHandle.clearToast()
    showEnd()
    return
  }
  if (image && awaitsPicture(image)) return
  const scene = isSceneMove && image ? selectSceneIndex(state, image.id) : undefined
  if (image) showImage(image, 'key_press', navigationType)
  if (sceneNavigationTargets.includes(target) && selectAreScenesReady(state)) sceneShortcutsUsedOnce.set(true)
  if (!image) return
  if (isSceneMove) noteSceneTransition()
  if (scene !== undefined) showSceneToast(state, scene)
  else if (navigationType === 'in_scene') showPlaceInSceneToast(images, next!)
}

/** The ids of all images that were there when the photographer reached the end, also of those in collapsed stacks. */
let idsAtEnd: readonly string[] = []
const hasArrived = (id: string) => placeOf({ ids: idsAtEnd }, id) === undefined

/**
 * Returns the position of the first photograph that has arrived after the photographer reached the end, or the length of
 * the list.
 */
export function positionOfEnd(images: RecordList<Asset>): number {
  let end = images.length
  while (end > 0 && hasArrived(images.idAt(end - 1)!)) end--
  return end || images.length
}

/** Shows the end of the shoot with the progress of the work. This closes full screen. */
export function showEnd(): void {
  finishNow()
  const { dispatch, getState } = appStore
  if (!selectHasVisibleImages(getState())) return
  idsAtEnd = getState().images.images.ids
  if (selectIsZenModeOpen(getState())) dispatch(hideModal())
  dispatch(setFinElementSelected(true))
}

const steps: readonly NavigationTarget[] = ['NEXT_IMAGE', 'PREVIOUS_IMAGE', 'NEXT_SCENE', 'PREVIOUS_SCENE']
/**
 * Returns a photograph that a step would skip although its scene is still to be found. The scenes view shows scenes as
 * they are found, and the last ones of the shoot may come early.
 */
export function findSkippedImage(
  target: NavigationTarget,
  images: RecordList<Asset>,
  index: number | null,
  next?: Asset,
): Asset | undefined {
  const from = index === null ? undefined : images.idAt(index)
  if (from === undefined || !steps.includes(target)) return undefined
  return findImageWithoutScene(appStore.getState(), from, next?.id, image => !staysWithoutScene(image))
}

/**
 * If the engine has just reported the scene of a photograph, shows it and returns true. Otherwise, a toast says that it
 * is still to be found.
 */
export function showFoundScene(image: Asset): boolean {
  const isFound = !!imageUpdates.pending.get(image.id)?.sceneId
  if (isFound) imageUpdates.flush()
  else void showScenesUnavailableToast(appStore.getState())
  return isFound
}

/** Whether a photograph never gets a scene: all scenes have been found, or no picture can be made of it. */
function staysWithoutScene(image: Asset): boolean {
  const told = overlayPendingUpdates(image, imageUpdates.pending.get(image.id))
  const hasNoPicture = hasAssessments(told) && told.resolutionKey === 0
  return told.sceneId == null && (hasNoPicture || selectAreScenesReady(appStore.getState()))
}

/** Whether a held key has to wait, since it must not pass a photograph that is not on the screen yet. */
const awaitsPicture = (image: Asset) =>
  heldKey.isRepeating && !stage.isReady(image) && performance.now() - movedAt < PATIENCE_MS

/** Returns the position to which the last key has led, if the store does not know it yet. */
function indexOnScreen(images: RecordList<Asset>): number | null {
  const index = images.indexOf(pendingMove()?.value ?? '')
  return index < 0 ? null : index
}

/**
 * Draws the picture first, or marks it in the grid. After a key press, the store is updated only when that is on the
 * screen, since everything that follows would delay it.
 */
export function showImage(
  image: Asset,
  trigger: string,
  navigationType: NavigationType = 'adhoc',
  selection?: readonly string[],
): void {
  const canWait = isStep({ trigger, navigationType })
  if (!canWait) finishNow() // otherwise the key before a click would win over the click
  stage.show(selectAddStyleForLargePicture(appStore.getState())(image))
  movedAt = performance.now()
  // The toast is about the former image. After auto-advance it stays, since the photographer has not read it yet.
  if (navigationType !== 'auto_advance') viewerToastHandle.clearToast()
  const maintainSelection = navigationType === 'in_selection'
  const change = setActiveImageId({ value: image.id, trigger, navigationType, maintainSelection, selection })
  if (!canWait) {
    appStore.dispatch(change)
    return
  }
  setPendingMove(change.payload)
  const tell = () => {
    if (pendingMove() !== change.payload) return // the next key press has replaced this one
    setPendingMove(null)
    appStore.dispatch(change)
  }
  if (navigationType === 'next_prev') afterStep(tell)
  else afterPaint(tell)
}
