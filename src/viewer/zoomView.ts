import { peekImageFaces, selectActiveImageFaces, selectLastKnownFaces } from '../assessments/faces.ts'
import type { Face } from '../assessments/model/faces.ts'
import type { Rect, Size } from '../core/geometry.ts'
import { memoize } from '../core/memoize.ts'
import type { RecordList } from '../core/records.ts'
import { appStore, type RootState } from '../core/store.ts'
import { selectIsFlagEnabled } from '../core/surroundings.ts'
import { selectActiveImageIndex, selectDisplayedImages } from '../filters/select.ts'
import { selectSelectedVisibleImages } from '../filters/selection.ts'
import type { Asset } from '../images/model/image.ts'
import {
  selectActiveImage,
  selectCropPanelOpen,
  selectZoomActive,
  selectZoomPreset,
  selectZoomState,
} from '../images/select.ts'
import type { ZoomSlice, ZoomState } from '../images/viewer.ts'
import type { LoadedImage } from '../pictures/model/view.ts'
import { fitRect } from '../pictures/model/view.ts'
import type { View } from '../pictures/stage.ts'
import { selectAssessmentsOnZoomedFaces, selectMainPanelAssessmentsVisible } from '../preferences/select.ts'
import { selectIsSurveyModeOpen } from '../ui/modal/state.ts'
import { decodeOrder, stepIndices } from './model/decodeWindows.ts'
import { followTarget } from './model/followTarget.ts'
import {
  effectiveZoomPreset,
  facesInCrop,
  offeredZoomPresets,
  type PanPosition,
  type Viewed,
  withoutMargin,
  zoomContent,
  zoomedPan,
} from './model/zoom.ts'
import { selectLoadedAsset, selectMainPanelSize } from './select.ts'

/** How many photographs ahead and behind have their faces loaded before they are needed. */
const NEARBY = 5

/** Everything on which the zoomed view depends, apart from the photograph that it shows. */
export interface ZoomSituation {
  zoom: ZoomSlice
  /** The last known faces, perhaps still those of the former photograph. */
  lastKnown: readonly Face[]
  allowHotPoint: boolean
}
const situation = memoize(
  (zoom: ZoomSlice, lastKnown: readonly Face[], allowHotPoint: boolean): ZoomSituation => ({
    zoom,
    lastKnown,
    allowHotPoint,
  }),
)
export const selectZoomSituation = (state: RootState): ZoomSituation =>
  situation(state.zoom, selectLastKnownFaces(state), selectIsFlagEnabled(state, 'saliencyCloseUps'))

/**
 * Returns what the zoomed view shows of a photograph, even if it is not active yet. A person is followed from one
 * photograph to the next, so the part that is prepared is the part that will be shown.
 */
export function zoomTargetOn(image: Asset, { zoom, lastKnown, allowHotPoint }: ZoomSituation): ZoomState {
  let target = zoom.zoomState
  let known = lastKnown
  for (const passed of imagesOnTheWayTo(image)) {
    const faces = peekImageFaces(passed)
    const hasHotPoint = allowHotPoint && !!passed.hotPoint
    const isLocked = allowHotPoint && zoom.hotPointLockImageId === passed.id
    target = followTarget({ target, faces, lastKnown: known, hasHotPoint, isLocked })
    known = faces ?? known
  }
  return target
}

/**
 * Returns the photographs between the active one and this one, with this one at the end. If it is far away, only this
 * one.
 */
function imagesOnTheWayTo(image: Asset): readonly Asset[] {
  const state = appStore.getState()
  const images = selectDisplayedImages(state)
  const from = selectActiveImageIndex(state)
  const to = images.indexOf(image.id)
  const steps = from === null || to < 0 ? 0 : Math.abs(to - from)
  if (steps < 2 || steps > NEARBY) return [image]
  return stepIndices(from!, steps, to > from! ? 1 : -1, images.length).flatMap(at => images.at(at) ?? [])
}

function panOn(photograph: Viewed & { image: Asset }, situation: ZoomSituation): PanPosition {
  const { image } = photograph
  const faces = peekImageFaces(image) ?? situation.lastKnown
  return zoomedPan(photograph, zoomTargetOn(image, situation), situation.zoom.zoomPreset, faces)
}

const zoomView = memoize(
  (situation: ZoomSituation): View =>
    photograph =>
      withoutMargin(panOn(photograph, situation)),
)
/** Returns where the stage draws photographs, or null if they are fitted into the panel. */
export const selectZoomView = (state: RootState): View | null =>
  selectZoomActive(state) ? zoomView(selectZoomSituation(state)) : null

// ------------------------------------------------------------------------------------------- the active image

const viewed = memoize((image: Asset, { size, storedSize }: LoadedImage, room: Size) => ({
  image,
  size,
  storedSize,
  room,
}))
function selectViewed(state: RootState): (Viewed & { image: Asset }) | null {
  const image = selectActiveImage(state)
  const loaded = selectLoadedAsset(state)
  const room = selectMainPanelSize(state)
  return image && loaded && room.width > 0 && room.height > 0 ? viewed(image, loaded, room) : null
}

/** Returns the size of the photograph as shown, cropped and rotated, in its own pixels. */
export const selectDisplayImageSize = (state: RootState): Size | null => selectLoadedAsset(state)?.size ?? null

const offered = memoize(offeredZoomPresets)
export const selectOfferedZoomPresets = (state: RootState): readonly number[] =>
  offered(selectDisplayImageSize(state), selectMainPanelSize(state))
export const selectEffectiveZoomPreset = (state: RootState): number =>
  effectiveZoomPreset(selectDisplayImageSize(state), selectMainPanelSize(state), selectZoomPreset(state))

const content = memoize(({ size, room }: Viewed, preset: number) => {
  const { width: contentWidth, height: contentHeight } = zoomContent(size, room, preset)
  return { contentWidth, contentHeight, viewportWidth: room.width, viewportHeight: room.height }
})
export function selectZoomContentSize(state: RootState) {
  const viewed = selectViewed(state)
  return viewed && content(viewed, selectZoomPreset(state))
}

const pan = memoize(panOn)
export function selectZoomPanPosition(state: RootState): PanPosition | null {
  const viewed = selectViewed(state)
  return viewed && pan(viewed, selectZoomSituation(state))
}

const fitted = memoize(({ size, room }: Viewed) => fitRect(size, room))
export function selectMainImageFitRect(state: RootState): Rect | null {
  const viewed = selectViewed(state)
  return viewed && fitted(viewed)
}

/** Returns the size at which the photograph is drawn now. */
export function selectMainImageDisplaySize(state: RootState): Size | null {
  const size = selectDisplayImageSize(state)
  if (!selectZoomActive(state) || !size) return selectMainImageFitRect(state)
  const scale = selectEffectiveZoomPreset(state)
  return { width: size.width * scale, height: size.height * scale }
}

// ------------------------------------------------------------------------------------------- faces

const shownFaces = memoize((faces: readonly Face[], { image, storedSize }: Viewed) =>
  facesInCrop(faces, { image, storedSize }),
)
/** Returns the faces of the active image that lie in its crop. */
export function selectActiveImageFacesInCrop(state: RootState): readonly Face[] | null {
  const faces = selectActiveImageFaces(state)
  const viewed = selectViewed(state)
  return faces && viewed ? shownFaces(faces, viewed) : faces
}

export const selectAreFaceMarksShown = (state: RootState): boolean =>
  selectMainPanelAssessmentsVisible(state) &&
  (!selectZoomActive(state) || selectAssessmentsOnZoomedFaces(state)) &&
  !selectCropPanelOpen(state)

export function selectZoomedFaceId(state: RootState): string | null {
  const zoomState = selectZoomState(state)
  return zoomState.type === 'face' ? zoomState.faceId : null
}
export const selectIsZoomedToFace = (state: RootState) => selectZoomActive(state) && selectZoomedFaceId(state) !== null
export const selectIsManualZoomActive = (state: RootState) =>
  selectZoomActive(state) && selectZoomState(state).type === 'manual'

const firstSurveyed = memoize((images: RecordList<Asset>) =>
  Array.from({ length: Math.min(images.length, NEARBY + 1) }, (_, at) => images.at(at)!),
)
/** Returns the photographs whose faces may be needed next. */
export function selectNearbyImages(state: RootState): readonly Asset[] {
  if (selectIsSurveyModeOpen(state)) return firstSurveyed(selectSelectedVisibleImages(state))
  const images = selectDisplayedImages(state)
  const index = selectActiveImageIndex(state)
  if (index === null) return []
  return decodeOrder(index, null, images.length, { ahead: NEARBY, behind: NEARBY }).flatMap(at => images.at(at) ?? [])
}
