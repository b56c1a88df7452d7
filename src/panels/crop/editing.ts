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

/** The crop that has not been saved yet. There is only one, because frame, ring and panel all edit the same crop. */
let pending: { imageId: string; crop: Crop; eventData: CropEventData; timer: ReturnType<typeof setTimeout> } | undefined

/** Returns the crop that is being edited, or null until the photograph has loaded. */
export function cropFrame(): CropGeometry | null {
  const state = appStore.getState()
  const image = selectActiveImage(state)
  const { currentCrop, picture } = state.crop
  return image && picture ? createCropGeometry(currentCrop, picture, image.rotation ?? 0) : null
}

/** Returns the properties of a crop for usage events. */
export function cropAnalytics(crop = appStore.getState().crop.currentCrop): CropEventData {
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

/** Shows a changed crop at once, and saves it after a pause, or immediately with `isNow`. */
export function editCrop(frame: CropGeometry, isNow = false): void {
  const image = selectActiveImage(appStore.getState())
  if (!image) return
  const crop = toExport(frame)
  appStore.dispatch(setCurrentCrop({ crop }))
  clearTimeout(pending?.timer)
  pending = { imageId: image.id, crop, eventData: cropAnalytics(crop), timer: setTimeout(flushCrop, REST_MS) }
  if (isNow) flushCrop()
}

/** The crop before its angle was changed, and the result of that change. */
let levelling: { imageId: string; start: Crop; now: Crop } | undefined

/**
 * Changes the angle of the crop. Each angle is applied to the original crop, so the crop grows again when the angle is
 * reduced.
 */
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

/**
 * Saves the pending crop. Called however crop mode ends, and before another photograph is shown, so that no change is
 * lost.
 */
export function flushCrop(): void {
  if (!pending) return
  const { imageId, crop, eventData, timer } = pending
  clearTimeout(timer)
  pending = undefined
  const image = selectImage(appStore.getState(), imageId)
  if (!image || cropsEqual(image.crop ?? noCrop, crop)) return
  // another photograph may be shown by now
  trackInProject('crop_applied', { ...eventData, image_id: imageId, scene_id: image.sceneId })
  void cropImage(imageId, isNoCrop(crop) ? null : crop)
}

/** Shows the stored crop of the photograph, for example after undo. */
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
  trackInProject('crop_panel_reset', cropAnalytics())
}

export function endCropping(trigger: 'done' | 'esc' | 'implicit_done'): void {
  if (!selectCropPanelOpen(appStore.getState())) return
  trackInProject('crop_panel_closed', { ...cropAnalytics(), trigger })
  if (trigger === 'esc' && cropFrame()) resetCrop() // nobody removes a crop that they have not seen yet
  appStore.dispatch(setCropPanelOpen(false))
}

/** Applies an aspect ratio to the crop frame. "Custom" unlocks the ratio. */
export function chooseRatio(key: RatioKey): void {
  const frame = cropFrame()
  if (!frame) return
  const ratio = ratioOf(key, frame.picture)
  appStore.dispatch(updateCropAspectRatio({ value: key }))
  appStore.dispatch(setAspectRatioLock({ value: ratio !== null }))
  if (ratio !== null) editCrop(toAspectRatio(frame, ratio), true)
}

/**
 * Selects the ratio that matches the crop. Called once per photograph, so that a ratio that was unlocked stays
 * unlocked.
 */
export function recogniseRatio(): void {
  const frame = cropFrame()
  if (!frame) return
  const key = ratioKeyOf(frame.size, frame.picture)
  appStore.dispatch(updateCropAspectRatio({ value: key }))
  appStore.dispatch(setAspectRatioLock({ value: key !== 'custom' }))
}

/** Selects the matching ratio if the crop no longer has the selected one, which can happen after undo or a rotation. */
export function checkRatio(): void {
  const frame = cropFrame()
  const ratio = frame && ratioOf(chosenRatio(), frame.picture)
  if (ratio && !hasRatio(frame.size, ratio)) recogniseRatio()
}

export function chosenRatio(): RatioKey {
  const { aspectRatio } = appStore.getState().crop
  return isRatioKey(aspectRatio) ? aspectRatio : 'custom'
}
