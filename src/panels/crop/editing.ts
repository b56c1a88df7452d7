import { type CropEventData, trackInProject } from '../../analytics/events/track.ts'
import { appStore } from '../../core/store.ts'
import { cropsEqual, isNoCrop, noCrop } from '../../images/model/crop.ts'
import {
  beforeLevelling,
  type CropGeometry,
  createCropGeometry,
  toAngle,
  toAspectRatio,
  toExport,
} from '../../images/model/cropGeometry.ts'
import type { Crop } from '../../images/model/image.ts'
import { selectActiveImage, selectCropPanelOpen, selectImage } from '../../images/select.ts'
import { setCropPanelOpen } from '../../images/viewer.ts'
import { cropImage } from '../../viewer/ratings.ts'
import { selectLoadedAsset } from '../../viewer/select.ts'
import { hasRatio, isRatioKey, type RatioKey, ratioKeyOf, ratioOf } from './model/ratios.ts'
import { setAspectRatioLock, setCurrentCrop, updateCropAspectRatio } from './state.ts'

const REST_MS = 500

/** The one write on its way: frame, ring and panel all work on the same crop. */
let pending: { imageId: string; crop: Crop; told: CropEventData; timer: ReturnType<typeof setTimeout> } | undefined

/** What is worked on; null while the photograph has not come. */
export function cropFrame(): CropGeometry | null {
  const state = appStore.getState()
  const image = selectActiveImage(state)
  const { currentCrop, picture } = state.crop
  return image && picture ? createCropGeometry(currentCrop, picture, image.rotation ?? 0) : null
}

/** For the statistics. */
export function toldCrop(crop = appStore.getState().crop.currentCrop): CropEventData {
  const size = selectLoadedAsset(appStore.getState())?.storedSize
  return {
    crop_left: crop?.left ?? null,
    crop_right: crop?.right ?? null,
    crop_top: crop?.top ?? null,
    crop_bottom: crop?.bottom ?? null,
    rotation: crop?.angle || null,
    image_width: size?.width ?? null,
    image_height: size?.height ?? null,
  }
}

/** Shown at once, written when the hand rests, or now. */
export function editCrop(frame: CropGeometry, isNow = false): void {
  const image = selectActiveImage(appStore.getState())
  if (!image) return
  const crop = toExport(frame)
  appStore.dispatch(setCurrentCrop({ crop }))
  clearTimeout(pending?.timer)
  pending = { imageId: image.id, crop, told: toldCrop(crop), timer: setTimeout(flushCrop, REST_MS) }
  if (isNow) flushCrop()
}

/** How the crop was before somebody began to level it, and what that has made of it since. */
let levelling: { imageId: string; start: Crop; now: Crop } | undefined

/** Each angle is worked out from the crop as it was at first: it grows again on the way back. */
export function levelCrop(angle: number): void {
  const state = appStore.getState()
  const frame = cropFrame()
  const imageId = selectActiveImage(state)?.id
  if (!frame || !imageId) return
  const isGoingOn = levelling?.imageId === imageId && cropsEqual(levelling.now, state.crop.currentCrop)
  const start = isGoingOn ? levelling!.start : toExport(beforeLevelling(frame))
  const levelled = toAngle(createCropGeometry(start, frame.picture, frame.rotation), angle)
  levelling = { imageId, start, now: toExport(levelled) }
  editCrop(levelled)
}

/** However the crop mode ends, and before another photograph comes: nothing that was drawn is lost. */
export function flushCrop(): void {
  if (!pending) return
  const { imageId, crop, told, timer } = pending
  clearTimeout(timer)
  pending = undefined
  const image = selectImage(appStore.getState(), imageId)
  if (!image || cropsEqual(image.crop ?? noCrop, crop)) return
  trackInProject('crop_applied', { ...told, image_id: imageId, scene_id: image.sceneId }) // another may be shown by now
  void cropImage(imageId, isNoCrop(crop) ? null : crop)
}

/** What the photograph has now, also after undo. */
export function takeStoredCrop(): void {
  const image = selectActiveImage(appStore.getState())
  if (pending && pending.imageId === image?.id) return
  appStore.dispatch(setCurrentCrop({ crop: image?.crop ?? noCrop }))
  checkRatio()
}

export function resetCrop(): void {
  const image = selectActiveImage(appStore.getState())
  clearTimeout(pending?.timer)
  pending = undefined
  appStore.dispatch(setCurrentCrop({ crop: noCrop }))
  if (image?.crop) void cropImage(image.id, null)
  trackInProject('crop_panel_reset', toldCrop())
}

export function endCropping(trigger: 'done' | 'esc' | 'implicit_done'): void {
  if (!selectCropPanelOpen(appStore.getState())) return
  trackInProject('crop_panel_closed', { ...toldCrop(), trigger })
  if (trigger === 'esc') resetCrop()
  appStore.dispatch(setCropPanelOpen(false))
}

/** Choosing a ratio fits the frame to it; a shape of its own is free. */
export function chooseRatio(key: RatioKey): void {
  const frame = cropFrame()
  if (!frame) return
  const ratio = ratioOf(key, frame.picture)
  appStore.dispatch(updateCropAspectRatio({ value: key }))
  appStore.dispatch(setAspectRatioLock({ value: ratio !== null }))
  if (ratio !== null) editCrop(toAspectRatio(frame, ratio), true)
}

/** Once for each photograph: an opened padlock stays open. */
export function recogniseRatio(): void {
  const frame = cropFrame()
  if (!frame) return
  const key = ratioKeyOf(frame.size, frame.picture)
  appStore.dispatch(updateCropAspectRatio({ value: key }))
  appStore.dispatch(setAspectRatioLock({ value: key !== 'custom' }))
}

/** After undo or a turn the crop may have another shape than the panel says. */
export function checkRatio(): void {
  const frame = cropFrame()
  const ratio = frame && ratioOf(chosenRatio(), frame.picture)
  if (ratio && !hasRatio(frame.size, ratio)) recogniseRatio()
}

export function chosenRatio(): RatioKey {
  const { aspectRatio } = appStore.getState().crop
  return isRatioKey(aspectRatio) ? aspectRatio : 'custom'
}
