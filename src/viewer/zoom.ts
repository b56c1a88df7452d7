/*
 * Changes the zoom of the active photograph: in and out, by preset, by panning and from face to
 * face. Apart from panning and leaving, the commands first take the settled state, choose a target
 * or preset from it, and hand a list of actions to change, which sets the view on the stage at
 * once and dispatches to the store after the paint. Because the store lags behind the picture,
 * waiting actions have to be finished before the state is read.
 */
import type { PayloadAction } from '@reduxjs/toolkit'
import { trackInProject, type ZoomTrigger } from '../analytics/events/track.ts'
import { selectActiveImageFaces } from '../assessments/faces.ts'
import { faceNearestImageCentre, nearestFaceInDirection } from '../assessments/model/faces.ts'
import { afterPaint, finishNow } from '../core/afterPaint.ts'
import { appStore, type RootState } from '../core/store.ts'
import { selectIsFlagEnabled } from '../core/surroundings.ts'
import {
  selectActiveImage,
  selectCloseUpsPanelOpen,
  selectHotPointLockImageId,
  selectZoomActive,
  selectZoomPreset,
  selectZoomState,
} from '../images/select.ts'
import {
  engageHotPointLock,
  manualCentreTarget,
  resetZoom,
  setCloseUpsPanelOpen,
  setZoomActive,
  setZoomPreset,
  setZoomState,
  type ZoomState,
  zoomReducer,
} from '../images/viewer.ts'
import { stage } from '../pictures/stage.ts'
import { selectCloseUpsPanelWidth } from '../preferences/select.ts'
import { defaultZoomTarget } from './model/followTarget.ts'
import { nearestPreset, panPositionForPoint } from './model/zoom.ts'
import { imageUpdates } from './workflows/engineFindings.ts'
import {
  selectActiveImageFacesInCrop,
  selectEffectiveZoomPreset,
  selectOfferedZoomPresets,
  selectZoomContentSize,
  selectZoomPanPosition,
  selectZoomView,
} from './zoomView.ts'

// ------------------------------------------------------------------------------------------- in and out

/**
 * Zooms to the main subject, or to the face that was shown last. If the view is zoomed already, this leaves the zoom.
 */
export function toggleZoom(trigger: ZoomTrigger = 'key_press'): void {
  const state = settledState()
  if (selectZoomActive(state)) {
    leaveZoom(trigger)
    return
  }
  const current = selectZoomState(state)
  const faces = selectActiveImageFaces(state)
  // The remembered face is used again only if the active image has it; otherwise the default
  // target is chosen below.
  if (current.type === 'face' && faces?.some(({ id }) => id === current.faceId)) {
    change([setZoomActive(true, trigger)])
    trackInProject('zoom_mode', { zoom_mode: true, trigger })
    return
  }
  const image = selectActiveImage(state)
  const target = defaultZoomTarget(faces, selectIsFlagEnabled(state, 'saliencyCloseUps') && !!image?.hotPoint)
  const lock = target.type === 'hotPoint' && image ? [engageHotPointLock(image.id)] : []
  // Two hot point targets look the same even on different images, so the image that holds the lock
  // is compared too.
  const isNews = !isSameTarget(target, current) || (lock.length > 0 && selectHotPointLockImageId(state) !== image?.id)
  change([setZoomState(target), ...lock, setZoomActive(true, trigger)])
  // A new face or hot point gets its own event; a known target or a manual one gets zoom_mode
  // instead, so one event is sent for each zoom.
  if (!isNews || !trackZoomTarget(target, trigger)) trackInProject('zoom_mode', { zoom_mode: true, trigger })
}

/**
 * Zooms to where the photographer has last moved the picture, at first to its middle. If the view is zoomed already,
 * this leaves the zoom.
 */
export function toggleManualZoom(trigger: ZoomTrigger = 'key_press'): void {
  const state = settledState()
  if (selectZoomActive(state)) {
    leaveZoom(trigger)
    return
  }
  const target = selectZoomState(state)
  change([setZoomState(target.type === 'manual' ? target : manualCentreTarget), setZoomActive(true)])
  trackInProject('zoom_mode', { zoom_mode: true, trigger })
}

export function leaveZoom(trigger: ZoomTrigger): void {
  change([setZoomActive(false)])
  trackInProject('zoom_mode', { zoom_mode: false, trigger })
}

/** Zooms to a point, given in fractions of the fitted photograph. */
export function zoomToPoint(point: { x: number; y: number }): void {
  const size = selectZoomContentSize(settledState())
  if (!size) return
  const room = { width: size.viewportWidth, height: size.viewportHeight }
  const content = { width: size.contentWidth, height: size.contentHeight }
  const at = panPositionForPoint(point, room, content)
  change([setZoomState({ type: 'manual', ...at }), setZoomActive(true)])
  trackInProject('zoom_mode', { zoom_mode: true, trigger: 'click' })
}

export function zoomToFace(faceId: string): void {
  // Called only for its effect: actions still waiting reach the store before change works out the
  // new view from it.
  settledState()
  change([setZoomState({ type: 'face', faceId }), setZoomActive(true)])
  trackInProject('set_zoomed_face', { face_id: faceId, trigger: 'click' })
}

// ------------------------------------------------------------------------------------------- zoom presets

export function chooseZoomPreset(preset: number): void {
  const state = settledState()
  change([setZoomPreset(preset)])
  // The state was read before the change, so it still tells the old preset and whether the view
  // was zoomed.
  trackInProject('set_zoom_preset', { old_preset: selectZoomPreset(state), new_preset: preset, trigger: 'toolbar' })
  if (!selectZoomActive(state)) trackInProject('zoom_mode', { zoom_mode: true, trigger: 'adhoc' })
}

/** Zooms to the nearest preset, since the navigator's slider also stops between presets. */
export function zoomToScale(scale: number): void {
  const state = settledState()
  const preset = nearestPreset(selectOfferedZoomPresets(state), scale)
  if (preset !== selectEffectiveZoomPreset(state)) chooseZoomPreset(preset)
}

/** Zooms in or out by one preset. Zooming out from the smallest one shows the whole photograph. */
export function stepZoomPreset(step: 1 | -1, trigger: ZoomTrigger): void {
  const state = settledState()
  if (!selectZoomActive(state)) {
    if (step === 1) {
      change([setZoomActive(true)])
      trackInProject('zoom_mode', { zoom_mode: true, trigger })
    }
    return
  }
  const offered = selectOfferedZoomPresets(state)
  // With presets 1, 2 and 4, a step down from 1 gives -1: the zoom is left, and offered[-1] is
  // undefined, so the function ends there. A step up from 4 gives index 3, which is undefined too,
  // and nothing changes.
  const at = offered.indexOf(selectEffectiveZoomPreset(state)) + step
  if (at < 0) leaveZoom(trigger)
  const preset = offered[at]
  if (preset === undefined) return
  const old_preset = selectZoomPreset(state)
  change([setZoomPreset(preset)])
  trackInProject(step === 1 ? 'increase_zoom_preset' : 'decrease_zoom_preset', {
    old_preset,
    new_preset: preset,
    trigger,
  })
}

export function resetView(): void {
  const { viewer, zoom } = settledState()
  // Dispatched at once, so that change below finds the panel closed and announces no other room
  // for it.
  if (viewer.closeUpsPanelOpen) appStore.dispatch(setCloseUpsPanelOpen(false))
  if (zoom.zoomActive || zoom.zoomPreset !== 1) change([resetZoom()])
}

// ------------------------------------------------------------------------------------------- moving when zoomed

/** Moves the zoomed photograph. Call this at most once a frame. */
export function panTo(position: { x: number; y: number }): void {
  imageUpdates.markFastNavigation(250)
  // Unlike the other moves, this goes straight to the store, without setting the view on the stage
  // first.
  appStore.dispatch(setZoomState({ type: 'manual', ...position }))
}

/** Shows the next face from left to right, or the previous one. After the last face comes the first. */
export function showNextFace(direction: 1 | -1, trigger: ZoomTrigger = 'key_press'): void {
  const state = settledState()
  const size = selectZoomContentSize(state)
  const faces = selectActiveImageFacesInCrop(state)?.filter(face => !face.isBackground)
  if (!size || !faces?.length) return
  const current = selectZoomState(state)
  const next = current.type === 'face' ? beside(current.faceId) : ahead()
  if (!next) return
  change([setZoomState({ type: 'face', faceId: next.id })])
  const data = { face_id: next.id, direction: direction === 1 ? 'next' : 'previous', trigger } as const
  trackInProject('next_active_face', data)

  function beside(faceId: string) {
    const inOrder = faces!.toSorted((a, b) => a.raw.xmin - b.raw.xmin)
    const at = inOrder.findIndex(({ id }) => id === faceId)
    // With three faces, going back from the first gives -1 % 3 = -1, which at() reads as the last;
    // going on from the last gives 3 % 3 = 0. If the face is not among them, the one nearest the
    // centre is shown.
    return at < 0 ? faceNearestImageCentre(inOrder) : inOrder.at((at + direction) % inOrder.length)
  }
  function ahead() {
    const { contentWidth, viewportWidth } = size!
    const x = selectZoomPanPosition(state)?.relative.x ?? 0.5
    // The middle of the visible part, as a fraction of the picture's width. For a content of 3000
    // and a viewport of 1000, x = 0 gives 500 / 3000, about 0.17, and x = 1 gives about 0.83.
    const middle = (x * (contentWidth - viewportWidth) + viewportWidth / 2) / contentWidth
    // If no face lies further that way, the search starts over from the opposite edge: 0 for next,
    // 1 for previous.
    return (
      nearestFaceInDirection(faces!, middle, direction === 1 ? 'right' : 'left') ??
      nearestFaceInDirection(faces!, direction === 1 ? 0 : 1)
    )
  }
}

// ------------------------------------------------------------------------------------------- picture, then store

/** Returns the state after the last key press has reached the store. */
function settledState(): RootState {
  // Without this, a quick second press could still see the view as not zoomed and zoom in again
  // instead of leaving.
  finishNow()
  return appStore.getState()
}

function change(actions: PayloadAction<unknown>[]): void {
  const state = appStore.getState()
  // The reducer runs here ahead of the store, so the list should hold only actions that
  // zoomReducer handles; others would not show in the picture set below.
  const zoom = actions.reduce(zoomReducer, state.zoom)
  // The close-ups panel is hidden while the photograph is zoomed, so the picture gets more room or less.
  const isOtherRoom = selectCloseUpsPanelOpen(state) && zoom.zoomActive !== state.zoom.zoomActive
  // The preference is a percentage: 20 in a window 1500 wide gives 300, announced as 300 when
  // zooming in and -300 when leaving.
  const panelWidth = (selectCloseUpsPanelWidth(state) / 100) * innerWidth
  if (isOtherRoom) stage.expectRoom(zoom.zoomActive ? panelWidth : -panelWidth)
  stage.setView(selectZoomView({ ...state, zoom }))
  afterPaint(() => {
    for (const action of actions) appStore.dispatch(action)
  })
}

/**
 * Manual targets count as the same wherever they point; only faces are told apart, by their ID.
 */
export const isSameTarget = (a: ZoomState, b: ZoomState) =>
  a.type === b.type && (a.type !== 'face' || a.faceId === (b as typeof a).faceId)

export function trackZoomTarget(target: ZoomState, trigger: ZoomTrigger): boolean {
  if (target.type === 'face') trackInProject('set_zoomed_face', { face_id: target.faceId, trigger })
  else if (target.type === 'hotPoint') trackInProject('set_zoomed_hot_point', { trigger })
  else return false
  return true
}
