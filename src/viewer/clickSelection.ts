import { finishNow } from '../core/afterPaint.ts'
import { placeOf } from '../core/records.ts'
import { appStore, type RootState } from '../core/store.ts'
import { selectSortedScenes } from '../filters/sceneLists.ts'
import { spanOfScene } from '../filters/scenes.ts'
import { selectDisplayedImages, selectIsScenesView, selectVisibleImages } from '../filters/select.ts'
import {
  selectActiveImageId,
  selectImage,
  selectImagesById,
  selectSceneGroups,
  selectSelectedImageIds,
} from '../images/select.ts'
import { setSelectedImageIds } from '../images/viewer.ts'
import { selectIsSurveyModeOpen } from '../ui/modal/state.ts'
import { clickSelection, type Selection, type ThumbnailPress } from './model/clickSelection.ts'
import { sceneClickSelection } from './model/sceneClickSelection.ts'
import { showImage } from './moves.ts'

/** Selects images after a press on a thumbnail, the same way in every list. */
export function selectByClick(id: string, press: ThumbnailPress = {}): void {
  finishNow() // the last key may have changed the selection
  const state = appStore.getState()
  const isSurvey = selectIsSurveyModeOpen(state) // the survey's list keeps the order of the shoot
  const areScenesShown = selectIsScenesView(state) && !isSurvey
  const images = isSurvey ? selectVisibleImages(state) : selectDisplayedImages(state)
  const sceneImages = areScenesShown ? undefined : (image: string) => imagesOfScene(state, image)
  select(state, clickSelection(id, press, images, selectionIn(state), sceneImages))
}

/** Selects images after a press on a scene in the strip of scenes. */
export function selectSceneByClick(index: number, press: ThumbnailPress = {}): void {
  finishNow()
  const state = appStore.getState()
  const scenes = selectSortedScenes(state)
  const images = selectDisplayedImages(state)
  const sceneAt = (position: number) =>
    spanOfScene(scenes, images.order, scenes.indexOfPlace(images.order.places[position]!))
  const displayed = {
    length: images.length,
    idAt: (position: number) => images.idAt(position),
    indexOf: (id: string) => images.indexOf(id),
    sceneAt,
  }
  select(state, sceneClickSelection(spanOfScene(scenes, images.order, index), press, displayed, selectionIn(state)))
}

const selectionIn = (state: RootState): Selection => ({
  activeId: selectActiveImageId(state),
  selectedIds: selectSelectedImageIds(state),
})

function select(state: RootState, next: Selection | null): void {
  if (!next?.selectedIds.length) return
  const isLookedAt = next.activeId !== null && next.selectedIds.includes(next.activeId)
  const activeId = isLookedAt ? next.activeId! : next.selectedIds[0]! // at the end of the shoot, no image was active
  const image = activeId === selectActiveImageId(state) ? undefined : selectImage(state, activeId)
  if (image) showImage(image, 'click', 'adhoc', next.selectedIds)
  else appStore.dispatch(setSelectedImageIds({ value: next.selectedIds, trigger: 'click' }))
}

/** Returns the images of an image's scene that pass the filters, in the order in which the scene shows them. */
function imagesOfScene(state: RootState, id: string): readonly string[] | undefined {
  const scene = selectSceneGroups(state).of[placeOf(selectImagesById(state), id) ?? -1] ?? -1
  const scenes = selectSortedScenes(state)
  return scene < 0 ? undefined : scenes.at(scenes.sceneOf.indexOf(scene))?.imageIds
}
