/*
 * Connects command names to the functions that carry them out. Whoever runs a command looks its
 * name up in the table and calls the entry with the trigger, meaning what caused it. Entries for
 * ratings, colors and tags come from three small builders, which choose between the active image
 * and the selected ones according to whether the survey is open. Entries for moving and for
 * changing the view ignore the trigger and pass on a fixed name instead.
 */
import type { CommandAction } from '../commands/model/table.ts'
import type { Trigger } from '../commands/runCommand.ts'
import { appStore } from '../core/store.ts'
import type { ColorLabel, ImageTag, Rating } from '../images/model/image.ts'
import { selectIsSurveyModeOpen } from '../ui/modal/state.ts'
import { goToView } from './goToView.ts'
import { moveTo } from './moves.ts'
import { toggleInfoPanel, togglePreEditPanel } from './panels.ts'
import {
  clearActiveStarAndColorRatings,
  clearSelectedStarAndColorRatings,
  colorActiveImage,
  colorSelectedImages,
  decrementImageRating,
  incrementImageRating,
  rateActiveImage,
  rateSelectedImages,
  rotateSelectedImages,
  tagActiveImage,
  tagSelectedImages,
} from './ratings.ts'
import { invertSelection, selectActiveImageOnly, selectAllImages, selectTo } from './selecting.ts'
import { toggleZenMode } from './zenMode.ts'
import { resetView, showNextFace, stepZoomPreset, toggleManualZoom, toggleZoom } from './zoom.ts'

/** The survey compares several images, and keys rate only the active one. */
const isSurveyModeOpen = () => selectIsSurveyModeOpen(appStore.getState())

/**
 * The survey is checked inside the returned function, so at each run of the command. The table is
 * built only once, when the module loads, and a check made then would fix the answer for good. A
 * value of null clears the rating.
 */
const rate = (value: Rating | null) => (trigger: Trigger) =>
  (isSurveyModeOpen() ? rateActiveImage : rateSelectedImages)(value, trigger)
const color = (value: ColorLabel | null) => (trigger: Trigger) =>
  (isSurveyModeOpen() ? colorActiveImage : colorSelectedImages)(value, trigger)
const tag = (value: ImageTag) => (trigger: Trigger) =>
  (isSurveyModeOpen() ? tagActiveImage : tagSelectedImages)(value, trigger)

/**
 * The record is partial, so looking up an action that has no entry here gives undefined, and
 * callers must allow for that.
 */
export const viewerCommands: Partial<Record<CommandAction, (trigger: Trigger) => void>> = {
  NEXT_IMAGE: () => moveTo('NEXT_IMAGE'),
  PREVIOUS_IMAGE: () => moveTo('PREVIOUS_IMAGE'),
  FIRST_IMAGE: () => moveTo('FIRST_IMAGE'),
  LAST_IMAGE: () => moveTo('LAST_IMAGE'),
  NEXT_SCENE: () => moveTo('NEXT_SCENE'),
  PREVIOUS_SCENE: () => moveTo('PREVIOUS_SCENE'),
  NEXT_IMAGE_LOOP_IN_SCENE: () => moveTo('NEXT_IMAGE_LOOP_IN_SCENE'),
  PREVIOUS_IMAGE_LOOP_IN_SCENE: () => moveTo('PREVIOUS_IMAGE_LOOP_IN_SCENE'),
  NEXT_SELECTED_IMAGE: () => moveTo('NEXT_SELECTED_IMAGE'),
  PREVIOUS_SELECTED_IMAGE: () => moveTo('PREVIOUS_SELECTED_IMAGE'),
  NEXT_GRID_ROW: () => moveTo('NEXT_GRID_ROW'),
  PREVIOUS_GRID_ROW: () => moveTo('PREVIOUS_GRID_ROW'),
  // These go through selectTo instead of moveTo, although the names of the targets mirror those of
  // the moves above.
  SELECT_NEXT_IMAGE: () => selectTo('SELECT_NEXT_IMAGE'),
  SELECT_PREVIOUS_IMAGE: () => selectTo('SELECT_PREVIOUS_IMAGE'),
  SELECT_TO_FIRST_IMAGE: () => selectTo('SELECT_TO_FIRST_IMAGE'),
  SELECT_TO_LAST_IMAGE: () => selectTo('SELECT_TO_LAST_IMAGE'),
  SELECT_NEXT_GRID_ROW: () => selectTo('SELECT_NEXT_GRID_ROW'),
  SELECT_PREVIOUS_GRID_ROW: () => selectTo('SELECT_PREVIOUS_GRID_ROW'),
  SELECT_ALL_IMAGES: selectAllImages,
  SELECT_ACTIVE_IMAGE_ONLY: selectActiveImageOnly,
  INVERT_SELECTION: invertSelection,
  RATE_IMAGE_1: rate(1),
  RATE_IMAGE_2: rate(2),
  RATE_IMAGE_3: rate(3),
  RATE_IMAGE_4: rate(4),
  RATE_IMAGE_5: rate(5),
  // Here one function serves both cases and gets the survey's state as a flag, again read when the
  // key is pressed.
  INCREMENT_IMAGE_RATING: trigger => incrementImageRating(trigger, isSurveyModeOpen()),
  DECREMENT_IMAGE_RATING: trigger => decrementImageRating(trigger, isSurveyModeOpen()),
  CLEAR_STAR_RATING: rate(null),
  COLOR_IMAGE_RED: color('Red'),
  COLOR_IMAGE_YELLOW: color('Yellow'),
  COLOR_IMAGE_GREEN: color('Green'),
  COLOR_IMAGE_BLUE: color('Blue'),
  COLOR_IMAGE_PURPLE: color('Purple'),
  CLEAR_COLOR_RATING: color(null),
  // Stars and color are cleared by one call of its own, not by running the two clearing commands
  // above in turn.
  CLEAR_STAR_AND_COLOR_RATINGS: trigger =>
    (isSurveyModeOpen() ? clearActiveStarAndColorRatings : clearSelectedStarAndColorRatings)(trigger),
  TAG_IMAGE: tag('tagged'),
  UNTAG_IMAGE: tag('untagged'),
  REJECT_IMAGE: tag('rejected'),
  // Unlike the ratings, rotation makes no check for the survey here and goes to the function for
  // selected images in either case.
  ROTATE_IMAGE_BACK: trigger => rotateSelectedImages('CCW', trigger),
  ROTATE_IMAGE_FORWARD: trigger => rotateSelectedImages('CW', trigger),
  GRID_VIEW: () => goToView('grid'),
  SCENES_VIEW: () => goToView('scenes'),
  LOUPE_VIEW: () => goToView('loupe'),
  TOGGLE_SHOT_INFO_PANEL: toggleInfoPanel,
  TOGGLE_PRE_EDIT_PANEL: togglePreEditPanel,
  TOGGLE_ZOOM: toggleManualZoom,
  TOGGLE_ZOOM_TO_FACE: toggleZoom,
  // The first argument is the direction of the step: 1 goes up and -1 goes down, as with the faces
  // below.
  INCREASE_ZOOM_PRESET: trigger => stepZoomPreset(1, trigger),
  DECREASE_ZOOM_PRESET: trigger => stepZoomPreset(-1, trigger),
  RESET_ZOOM: resetView,
  NEXT_FACE: trigger => showNextFace(1, trigger),
  PREVIOUS_FACE: trigger => showNextFace(-1, trigger),
  TOGGLE_ZEN_MODE: toggleZenMode,
}
