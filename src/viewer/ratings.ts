import {
  colorImagesEvent,
  firstProjectActionEvent,
  imageRotatedEvent,
  rateImagesEvent,
  tagImagesEvent,
} from '../analytics/events/images.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { heldKey } from '../core/heldKey.ts'
import { appStore } from '../core/store.ts'
import { revealFilterOnce } from '../filters/firstUse.ts'
import { selectDisplayedImages, selectVisibleImages } from '../filters/select.ts'
import { visibleSelectedImages } from '../filters/selection.ts'
import { imageRatedCount } from '../guidance/promptTracking.ts'
import type { Asset, ColorLabel, Crop, ImageTag, Rating } from '../images/model/image.ts'
import { isRatingStep, type RatingStep, stepRating } from '../images/model/ratingSteps.ts'
import { quarterTurnRotation } from '../images/model/rotation.ts'
import { selectActiveImage, selectImage, selectSelectedIdSet, selectSelectedImageIds } from '../images/select.ts'
import { setSelectedImageIds } from '../images/viewer.ts'
import { selectClearOnReRate, selectRatingsAutoAdvance } from '../preferences/select.ts'
import { selectImagesProject } from '../projects/select.ts'
import { applyMetadataUpdate, type DecisionTrigger } from './decide.ts'
import { findSkippedImage, showEnd, showFoundScene, showImage } from './moves.ts'
import { decidedWithKey } from './navigation.ts'
import { selectIsMainPictureThere } from './select.ts'
import { noteTag } from './untagPrompt.ts'
import { showColorToast, showRatingsClearedToast, showStarToast, showTagToast } from './viewerToast.ts'

type Direction = 'CW' | 'CCW'
/** A rating, colour or tag that several images get together. */
type Decision =
  | { kind: 'rating'; value: Rating | null | RatingStep }
  | { kind: 'color'; value: ColorLabel | null }
  | { kind: 'tag'; value: ImageTag }

// ------------------------------------------------------------------------------------------- the selected images

export const rateSelectedImages = (value: Rating | null, trigger: DecisionTrigger) =>
  decideAboutSelected({ kind: 'rating', value }, trigger)
export const colorSelectedImages = (value: ColorLabel | null, trigger: DecisionTrigger) =>
  decideAboutSelected({ kind: 'color', value }, trigger)
export const tagSelectedImages = (value: ImageTag, trigger: DecisionTrigger) =>
  decideAboutSelected({ kind: 'tag', value }, trigger)
export const incrementImageRating = (trigger: DecisionTrigger, activeOnly = false) =>
  stepRatings('increment', trigger, activeOnly)
export const decrementImageRating = (trigger: DecisionTrigger, activeOnly = false) =>
  stepRatings('decrement', trigger, activeOnly)

export function clearSelectedStarAndColorRatings(trigger: DecisionTrigger): void {
  const images = keepVisibleSelected(trigger)
  const { activeImageId } = appStore.getState().viewer
  if (isForNextImage(trigger) || clearRatings(images, trigger)) advance(activeImageId, images.at(-1))
}

export function rotateSelectedImages(direction: Direction, trigger: DecisionTrigger): void {
  const images = keepVisibleSelected(trigger)
  if (!images.length || isReadOnly()) return
  turn(images, direction, trigger)
  trackAnalyticsEvent(imageRotatedEvent, direction, images, trigger)
}

// ------------------------------------------------------------------------------------------- only the active image

export const rateActiveImage = (value: Rating | null, trigger: DecisionTrigger) =>
  decideAboutActive({ kind: 'rating', value }, trigger)
export const colorActiveImage = (value: ColorLabel | null, trigger: DecisionTrigger) =>
  decideAboutActive({ kind: 'color', value }, trigger)
export const tagActiveImage = (value: ImageTag, trigger: DecisionTrigger) =>
  decideAboutActive({ kind: 'tag', value }, trigger)
export const clearActiveStarAndColorRatings = (trigger: DecisionTrigger) => void clearRatings(activeImage(), trigger)

// ------------------------------------------------------------------------------------------- controls of one image

export const rateImage = (id: string, value: Rating | null) => decideAboutOne(id, { kind: 'rating', value })
export const colorImage = (id: string, value: ColorLabel | null) => decideAboutOne(id, { kind: 'color', value })
export const setImageTagged = (id: string, on: boolean) =>
  decideAboutOne(id, { kind: 'tag', value: on ? 'tagged' : 'untagged' })
export const setImageRejected = (id: string, on: boolean) =>
  decideAboutOne(id, { kind: 'tag', value: on ? 'rejected' : 'untagged' })
export const cropImage = (id: string, crop: Crop | null) => applyMetadataUpdate(imageOf(id), () => ({ crop }), 'crop')
export const rotateImage = (id: string, direction: Direction) => turn(imageOf(id), direction, 'click')

export function clearStarAndColorRatings(id: string): void {
  const images = imageOf(id)
  if (!images.length || isReadOnly()) return
  void applyMetadataUpdate(images, () => noRatings, 'clearStarAndColor')
  showRatingsClearedToast(1)
}

// ------------------------------------------------------------------------------------------- context menu

/** Whether the image is selected. Its context menu then changes all selected images. */
const isOfSelection = (id: string) => selectSelectedIdSet(appStore.getState()).has(id)

export const rateViaContextMenu = (id: string, value: Rating | null) =>
  isOfSelection(id) ? rateSelectedImages(value, 'context_menu') : rateImage(id, value)
export const colorViaContextMenu = (id: string, value: ColorLabel | null) =>
  isOfSelection(id) ? colorSelectedImages(value, 'context_menu') : colorImage(id, value)
export const tagViaContextMenu = (id: string, value: ImageTag) =>
  isOfSelection(id) ? tagSelectedImages(value, 'context_menu') : decideAboutOne(id, { kind: 'tag', value })
export const rotateViaContextMenu = (id: string, direction: Direction) =>
  isOfSelection(id) ? rotateSelectedImages(direction, 'context_menu') : rotateImage(id, direction)
export const clearRatingsViaContextMenu = (id: string) =>
  isOfSelection(id) ? clearSelectedStarAndColorRatings('context_menu') : clearStarAndColorRatings(id)

// ------------------------------------------------------------------------------------------- shared by all of them

const noRatings = { rating: null, color: null }
function isReadOnly(): boolean {
  const project = selectImagesProject(appStore.getState())
  return !project || project.readOnly
}

function imageOf(id: string): Asset[] {
  const image = selectImage(appStore.getState(), id)
  return image ? [image] : []
}
/** Returns the active image if it is visible. When filters hide all images, the last one stays active. */
function activeImage(): Asset[] {
  const state = appStore.getState()
  const image = selectActiveImage(state)
  return image && selectVisibleImages(state).indexOf(image.id) >= 0 ? [image] : []
}

/**
 * Returns the selected images that are visible, and deselects the others. The next key then changes the same images as
 * this one. The grid scrolls to a single image that a key changes.
 */
function keepVisibleSelected(trigger: DecisionTrigger): Asset[] {
  const state = appStore.getState()
  const images = visibleSelectedImages(state)
  if (images.length && images.length < selectSelectedImageIds(state).length)
    appStore.dispatch(setSelectedImageIds({ value: images.map(({ id }) => id) }))
  if (images.length === 1 && trigger === 'key_press' && !heldKey.isRepeating) decidedWithKey.send(images[0]!.id)
  return images
}

function stepRatings(value: RatingStep, trigger: DecisionTrigger, activeOnly: boolean): void {
  if (activeOnly) decideAboutActive({ kind: 'rating', value }, trigger)
  else decideAboutSelected({ kind: 'rating', value }, trigger)
}

function decideAboutSelected(decision: Decision, trigger: DecisionTrigger): void {
  const images = keepVisibleSelected(trigger)
  const { activeImageId } = appStore.getState().viewer
  if (isForNextImage(trigger) || decideAboutAll(images, decision, trigger)) advance(activeImageId, images.at(-1))
}
const decideAboutActive = (decision: Decision, trigger: DecisionTrigger) =>
  void decideAboutAll(activeImage(), decision, trigger)

/** Returns whether anything could be changed. */
function decideAboutAll(images: readonly Asset[], decision: Decision, trigger: DecisionTrigger): boolean {
  if (!images.length || isReadOnly() || isHeldTooLong(trigger, decision)) return false
  const given = clearedIfRepeated(images, decision)
  const isKey = trigger === 'key_press'
  decide(images, given, isKey ? 'key_press' : 'click', trigger)
  if (isKey) imageRatedCount.set(count => count + 1)
  if (given.kind === 'tag') noteTag(given.value)
  return true
}

/**
 * Whether a key only repeats because it is held a little too long. It must not rate the next photographs, or clear the
 * rating that it gave. Increasing and decreasing may repeat, unless auto-advance leads to the next photograph.
 */
const isHeldTooLong = (trigger: DecisionTrigger, decision?: Decision): boolean =>
  trigger === 'key_press' &&
  heldKey.isRepeating &&
  (!isRatingStep(decision?.value) || selectRatingsAutoAdvance(appStore.getState()))

/** Gives an image exactly this value, since its control shows what a click will do. */
function decideAboutOne(id: string, decision: Decision): void {
  const images = imageOf(id)
  if (images.length && !isReadOnly()) decide(images, decision, undefined, 'click')
}

/** Returns a decision that clears the value if all images have it already and the preference asks for that. */
function clearedIfRepeated(images: readonly Asset[], decision: Decision): Decision {
  const { kind, value } = decision
  if (isRatingStep(value) || !selectClearOnReRate(appStore.getState())) return decision
  if (!images.every(image => image[kind] === value)) return decision
  return kind === 'tag' ? { kind, value: 'untagged' } : { kind, value: null }
}

/** Changes the images, shows a toast and sends the usage event. */
function decide(
  images: readonly Asset[],
  decision: Decision,
  changedBy: string | undefined,
  trigger: DecisionTrigger,
): void {
  const { kind, value } = decision
  const valueFor = (image: Asset) => (isRatingStep(value) ? stepRating(image.rating, value) : value)
  void applyMetadataUpdate(images, image => ({ [kind]: valueFor(image) }), kind, changedBy)

  const teachesKey = trigger !== 'key_press'
  if (kind === 'rating') {
    const ratings = isRatingStep(value) ? images.map(image => stepRating(image.rating, value)) : [value]
    const method = isRatingStep(value) ? value : 'set'
    showStarToast({ ratings, method }, images.length, teachesKey)
    trackAnalyticsEvent(rateImagesEvent, ratings, images, trigger, method)
  } else if (kind === 'color') {
    showColorToast(value, images.length, teachesKey)
    trackAnalyticsEvent(colorImagesEvent, value, images, trigger)
  } else {
    showTagToast(value, images.length, teachesKey)
    trackAnalyticsEvent(tagImagesEvent, value, images, trigger)
  }
  const { firstAction, filter } = ofKind[kind]
  trackFirstProjectAction(firstAction)
  revealFilterOnce(filter)
}

const ofKind = {
  rating: { firstAction: 'rate', filter: 'SHOW_BY_RATING' },
  color: { firstAction: 'color', filter: 'SHOW_BY_COLOR' },
  tag: { firstAction: 'tag', filter: 'SHOW_BY_TAG' },
} as const

/** Returns whether anything could be cleared. */
function clearRatings(images: readonly Asset[], trigger: DecisionTrigger): boolean {
  if (!images.length || isReadOnly() || isHeldTooLong(trigger)) return false
  void applyMetadataUpdate(images, () => noRatings, 'clearStarAndColor', trigger)
  showRatingsClearedToast(images.length)
  trackAnalyticsEvent(rateImagesEvent, [null], images, trigger, 'clear')
  trackAnalyticsEvent(colorImagesEvent, null, images, trigger)
  return true
}

const turn = (images: readonly Asset[], direction: Direction, trigger: DecisionTrigger) =>
  void applyMetadataUpdate(images, image => ({ rotation: quarterTurnRotation(image, direction) }), 'rotation', trigger)

/** With auto-advance, shows the image after the last changed one, unless a filter has already led to another image. */
function advance(activeId: string | null, last: Asset | undefined): void {
  const state = appStore.getState()
  if (!last || !selectRatingsAutoAdvance(state) || state.viewer.activeImageId !== activeId) return
  const displayed = selectDisplayedImages(state)
  const index = displayed.indexOf(last.id)
  if (index < 0) return
  const next = displayed.at(index + 1)
  const awaited = findSkippedImage('NEXT_IMAGE', displayed, index, next)
  heldUp = undefined
  if (awaited && showFoundScene(awaited)) advance(activeId, last)
  else if (awaited) heldUp = { at: performance.now(), presses: heldKey.presses }
  else if (next) showImage(next, 'adhoc', 'auto_advance')
  else if (selectIsMainPictureThere(state)) showEnd()
}

const NOTICED_MS = 1000
/** The last time that an image stayed on the screen because the next scene is still to be found. */
let heldUp: { at: number; presses: number } | undefined
/**
 * Whether a key press was meant for the next image. The photographer may not have noticed yet that the last one
 * stayed. The key then only tries to advance again, and the rating stays as it is. After any other key or click, or
 * without auto-advance, the key is meant for the image on the screen.
 */
const isForNextImage = (trigger: DecisionTrigger): boolean =>
  trigger === 'key_press' &&
  !heldKey.isRepeating &&
  selectRatingsAutoAdvance(appStore.getState()) &&
  heldUp?.presses === heldKey.presses - 1 &&
  performance.now() - heldUp.at < NOTICED_MS

const begunProjects = new Set<string>()
function trackFirstProjectAction(action: 'rate' | 'color' | 'tag'): void {
  const project = selectImagesProject(appStore.getState())
  if (!project || begunProjects.has(project.id)) return
  begunProjects.add(project.id)
  trackAnalyticsEvent(firstProjectActionEvent, project.id, action)
}
