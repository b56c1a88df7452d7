import { finishNow } from '../core/afterPaint.ts'
import { placeOf } from '../core/records.ts'
import { appStore, type RootState } from '../core/store.ts'
import { selectSortedScenes } from '../filters/sceneLists.ts'
import { selectDisplayedImages, selectIsScenesView, selectVisibleImages } from '../filters/select.ts'
import {
  selectActiveImageId,
  selectImage,
  selectImagesById,
  selectSceneGroups,
  selectSelectedImageIds,
} from '../images/select.ts'
import { setSelectedImageIds } from '../images/viewer.ts'
import { selectActiveModal } from '../ui/modal/state.ts'
import { clickSelection, type ThumbnailPress } from './model/clickSelection.ts'
import { showImage } from './moves.ts'

/** The press of a thumbnail in any list of images. */
export function selectByClick(id: string, press: ThumbnailPress = {}): void {
  finishNow() // the key before it may have changed what is selected
  const state = appStore.getState()
  const now = { activeId: selectActiveImageId(state), selectedIds: selectSelectedImageIds(state) }
  const isSurvey = selectActiveModal(state)?.type === 'survey-mode' // its list keeps the order of the shoot
  const areScenesShown = selectIsScenesView(state) && !isSurvey
  const images = isSurvey ? selectVisibleImages(state) : selectDisplayedImages(state)
  const sceneImages = areScenesShown ? undefined : (image: string) => imagesOfScene(state, image)
  const next = clickSelection(id, press, images, now, sceneImages)
  if (!next) return
  const image = next.activeId === now.activeId ? undefined : selectImage(state, next.activeId!)
  if (image) showImage(image, 'click', 'adhoc', next.selectedIds)
  else appStore.dispatch(setSelectedImageIds({ value: next.selectedIds, trigger: 'click' }))
}

/** Those of an image's scene that pass the filters, in the order in which the scene shows them. */
function imagesOfScene(state: RootState, id: string): readonly string[] | undefined {
  const scene = selectSceneGroups(state).of[placeOf(selectImagesById(state), id) ?? -1] ?? -1
  const scenes = selectSortedScenes(state)
  return scene < 0 ? undefined : scenes.at(scenes.sceneOf.indexOf(scene))?.imageIds
}
