import { selectForegroundFaces, selectKeySubjectFace } from '../../assessments/faces.ts'
import { appHistory } from '../../core/appHistory.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { getPromptManager } from '../../guidance/promptManager.ts'
import {
  closeupsPanelOpenedOnce,
  hasPromptBeenShown,
  manualZoomCount,
  promptSessionCounters,
  sceneShortcutsUsedOnce,
  zoomedToFaceOnce,
} from '../../guidance/promptTracking.ts'
import {
  selectActiveImageId,
  selectCloseUpsPanelOpen,
  selectCropPanelOpen,
  selectZoomActive,
} from '../../images/select.ts'
import type { CreateProjectParams } from '../../projects/model/creation.ts'
import { isProjectComplete } from '../../projects/model/project.ts'
import { selectImagesProject } from '../../projects/select.ts'
import { selectActiveModal } from '../../ui/modal/state.ts'
import { isFirstAppRun } from '../firstArrow.ts'
import { toggleCloseUpsPanel } from '../panels.ts'
import { selectIsMainPictureThere } from '../select.ts'
import {
  selectActiveImageFacesInCrop,
  selectAreFaceMarksShown,
  selectIsManualZoomActive,
  selectIsZoomedToFace,
} from '../zoomView.ts'

/** A photograph is on the screen for this long before a prompt appears. */
const DELAY_MS = 1500
/** After this many manual zooms, a prompt explains the key that zooms to the face. */
const MANUAL_ZOOMS = 5
/** After this time in a finished project, a prompt explains the keys between scenes. */
const SETTLED_MS = 600_000

/** Explains the keys for faces and scenes once, at a moment when they help. */
export function viewerPromptsWorkflow(store: AppStore): void {
  const { requestPrompt, hidePrompt, cancelDelayedPrompt } = getPromptManager()

  observe(store, selectImageWithFaces, id => {
    cancelDelayedPrompt('zoom-to-face')
    const delayTest = () => !zoomedToFaceOnce.get() && manualZoomCount.get() >= MANUAL_ZOOMS
    if (id !== null) requestPrompt('zoom-to-face', { delay: DELAY_MS, delayTest })
  })
  observe(store, selectIsZoomedToFace, isZoomed => {
    if (!isZoomed) return
    zoomedToFaceOnce.set(true)
    hidePrompt('zoom-to-face', 'user-other-action')
  })
  observe(store, selectIsManualZoomActive, isZoomed => {
    if (isZoomed) manualZoomCount.set(count => Math.min(MANUAL_ZOOMS, count + 1))
  })
  observe(store, selectCanStepBetweenFaces, canStep => {
    if (!canStep) hidePrompt('traverse-zoomed-faces', 'user-other-action')
    else if (!isFirstAppRun()) requestPrompt('traverse-zoomed-faces')
  })

  observe(store, selectMarkedSubject, id => {
    hidePrompt('assessments', 'user-other-action')
    cancelDelayedPrompt('assessments')
    if (id !== null) requestPrompt('assessments', { delay: DELAY_MS })
  })
  observe(store, selectImageWithFaces, id => {
    cancelDelayedPrompt('closeups-panel')
    if (id === null || !hasPromptBeenShown('assessments')) return
    const delayTest = () => {
      const state = store.getState()
      // opening the panel would move the crop under the mouse
      const isFree = !selectZoomActive(state) && !selectCropPanelOpen(state) && !selectCloseUpsPanelOpen(state)
      return isFree && !closeupsPanelOpenedOnce.get()
    }
    requestPrompt('closeups-panel', { delay: DELAY_MS, delayTest, onShow: () => toggleCloseUpsPanel('adhoc') })
  })
  observe(store, selectCloseUpsPanelOpen, isOpen => {
    if (isOpen) closeupsPanelOpenedOnce.set(true)
    else hidePrompt('closeups-panel', 'user-other-action')
  })

  let isOfOneFile = false
  appHistory.subscribe(() => {
    const state = appHistory.getSnapshot().state as CreateProjectParams | undefined
    if (isOfOneFile === !!state?.individualFileSelected) return
    isOfOneFile = !isOfOneFile
    if (isOfOneFile) requestPrompt('individual-file-selected', { ignoreCooldown: true, allowMultiple: true })
    else hidePrompt('individual-file-selected', 'timeout')
  })

  observe(store, selectCompleteProject, id => {
    promptSessionCounters.scenesCompleteAt = id ? performance.now() : 0
  })
  observe(store, selectActiveImageId, id => {
    cancelDelayedPrompt('scene-navigation-shortcuts')
    const delayTest = () =>
      !sceneShortcutsUsedOnce.get() &&
      selectCompleteProject(store.getState()) !== null &&
      performance.now() - promptSessionCounters.scenesCompleteAt > SETTLED_MS
    if (id !== null) requestPrompt('scene-navigation-shortcuts', { delay: DELAY_MS, delayTest })
  })
}

/** Returns the open project if it is finished and a large picture is on the screen. */
const selectCompleteProject = (state: RootState): string | null => {
  const project = selectIsMainPictureThere(state) ? selectImagesProject(state) : undefined
  return project && isProjectComplete(project) ? project.id : null
}
/** Returns the active image if its faces are visible, which they are not in the grid or behind a dialog. */
const selectImageWithFaces = (state: RootState) => {
  const isSeen = selectIsMainPictureThere(state) && !selectActiveModal(state)
  const hasFaces = isSeen && selectActiveImageFacesInCrop(state)?.some(face => !face.isBackground)
  return hasFaces ? selectActiveImageId(state) : null
}
/** Returns the main subject's face if its marks are visible, so that a prompt can explain them. */
const selectMarkedSubject = (state: RootState) => {
  const subject = selectKeySubjectFace(state)
  const isSeen = selectIsMainPictureThere(state) && !selectZoomActive(state) && !selectActiveModal(state)
  return isSeen && subject?.eyes && subject.focus && selectAreFaceMarksShown(state) ? subject.id : null
}
const selectCanStepBetweenFaces = (state: RootState) =>
  selectIsZoomedToFace(state) && (selectForegroundFaces(state)?.length ?? 0) > 1
