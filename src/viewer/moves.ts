import { afterPaint, afterStep, finishNow } from '../core/afterPaint.ts'
import { heldKey } from '../core/heldKey.ts'
import type { RecordList } from '../core/records.ts'
import { appStore } from '../core/store.ts'
import { findLeftOut, selectSceneIndex } from '../filters/scenes.ts'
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
import { selectActiveInStyle } from '../styles/select.ts'
import { hideModal, selectIsZenModeOpen } from '../ui/modal/state.ts'
import {
  type NavigationTarget,
  pastSceneless,
  resolveNavigationTarget,
  sceneNavigationTargets,
} from './model/navigation.ts'
import { moveAhead, noteMoveAhead, noteSceneTransition } from './navigation.ts'
import { tellPlaceInScene, tellScene, tellScenesUnavailable } from './sceneTexts.ts'
import { selectIsMainPictureThere } from './select.ts'
import { viewerToastHandle } from './viewerToast.ts'
import { imageUpdates } from './workflows/engineFindings.ts'

/** A photograph that does not come holds up nobody. */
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
  const isAtEnd = selectFinElementSelected(state)
  const index = indexOnScreen(images) ?? (isAtEnd ? images.length : selectActiveImageIndex(state))
  const navigationType = navigationTypes[target] ?? 'next_prev'
  const selected = navigationType === 'in_selection' ? selectSelectedPositions(state) : undefined
  const hasEnd = selectIsMainPictureThere(state)
  const first =
    index === null ? 0 : resolveNavigationTarget(target, images, index, hasEnd, selected, gridColumnCount.current)
  const isSceneMove = navigationType === 'between_scenes'
  const next = isSceneMove && first !== null ? pastSceneless(target, images, first, hasEnd, staysWithoutScene) : first
  const image = next === null ? undefined : images.at(next)
  const isWithoutScene = isSceneMove && image && image.sceneId == null
  const awaited = isWithoutScene ? image : next !== null && awaitedOnTheWay(target, images, index, image)
  if (awaited) {
    if (showFoundScene(awaited)) moveTo(index === null ? 'FIRST_IMAGE' : target)
    return
  }
  if (hasEnd && next === images.length) {
    if (heldKey.isRepeating) return // whoever holds a key down arrives at the last photograph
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
  if (scene !== undefined) tellScene(state, scene)
  else if (navigationType === 'in_scene') tellPlaceInScene(images, next!)
}

/** After the last photograph: how far the work has come. Full screen gives way to it. */
export function showEnd(): void {
  finishNow()
  const { dispatch, getState } = appStore
  if (!selectHasVisibleImages(getState())) return
  if (selectIsZenModeOpen(getState())) dispatch(hideModal())
  dispatch(setFinElementSelected(true))
}

const steps: readonly NavigationTarget[] = ['NEXT_IMAGE', 'PREVIOUS_IMAGE', 'NEXT_SCENE', 'PREVIOUS_SCENE']
/**
 * The scenes view shows scenes as they come, the last ones of the shoot early: a step does not lead past those between.
 * Before the first scene has come, no key leads anywhere.
 */
export function awaitedOnTheWay(
  target: NavigationTarget,
  images: RecordList<Asset>,
  index: number | null,
  next?: Asset,
): Asset | undefined {
  const from = index === null ? undefined : images.idAt(index)
  if (images.length && (from === undefined || !steps.includes(target))) return undefined
  return findLeftOut(appStore.getState(), from, next?.id, image => !staysWithoutScene(image))
}

/**
 * Shows the scene of a photograph at once if the engine has just reported it, and returns whether it has. If not, the
 * photographer reads that the scene is still to come.
 */
export function showFoundScene(image: Asset): boolean {
  const isFound = !!imageUpdates.pending.get(image.id)?.sceneId
  if (isFound) imageUpdates.flush()
  else void tellScenesUnavailable(appStore.getState())
  return isFound
}

/** All scenes are found without it, or no picture can be made of it. */
function staysWithoutScene(image: Asset): boolean {
  const told = overlayPendingUpdates(image, imageUpdates.pending.get(image.id))
  const hasNoPicture = hasAssessments(told) && told.resolutionKey === 0
  return told.sceneId == null && (hasNoPicture || selectAreScenesReady(appStore.getState()))
}

/** A key that is held down passes no photograph unseen. */
const awaitsPicture = (image: Asset) =>
  heldKey.isRepeating && !stage.isReady(image) && performance.now() - movedAt < PATIENCE_MS

/** The next key may come before the store has heard of the last one. */
function indexOnScreen(images: RecordList<Asset>): number | null {
  const index = images.indexOf(moveAhead()?.value ?? '')
  return index < 0 ? null : index
}

/**
 * The picture comes first, or its mark in the grid. At a key press the store and all that follows it wait until that is
 * on the screen.
 */
export function showImage(
  image: Asset,
  trigger: string,
  navigationType: NavigationType = 'adhoc',
  selection?: readonly string[],
): void {
  const canWait = isStep({ trigger, navigationType })
  if (!canWait) finishNow() // else the key before a click would have the last word
  stage.show(selectActiveInStyle(appStore.getState())(image))
  movedAt = performance.now()
  // What it says is of the former image; after an automatic step, the photographer has seen no other yet.
  if (navigationType !== 'auto_advance') viewerToastHandle.clearToast()
  const maintainSelection = navigationType === 'in_selection'
  const change = setActiveImageId({ value: image.id, trigger, navigationType, maintainSelection, selection })
  if (!canWait) {
    appStore.dispatch(change)
    return
  }
  noteMoveAhead(change.payload)
  const tell = () => {
    if (moveAhead() !== change.payload) return // the next key was faster
    noteMoveAhead(null)
    appStore.dispatch(change)
  }
  if (navigationType === 'next_prev') afterStep(tell)
  else afterPaint(tell)
}
