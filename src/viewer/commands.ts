import type { CommandAction } from '../commands/model/table.ts'
import type { Trigger } from '../commands/runCommand.ts'
import { moveTo } from './moves.ts'
import {
  clearSelectedStarAndColorRatings,
  colorSelectedImages,
  decrementImageRating,
  incrementImageRating,
  rateSelectedImages,
  rotateSelectedImages,
  tagSelectedImages,
} from './ratings.ts'
import { toggleZenMode } from './zenMode.ts'
import { resetView, showNextFace, stepZoomPreset, toggleManualZoom, toggleZoom } from './zoom.ts'

export const viewerCommands: Partial<Record<CommandAction, (trigger: Trigger) => void>> = {
  NEXT_IMAGE: () => moveTo('NEXT_IMAGE'),
  PREVIOUS_IMAGE: () => moveTo('PREVIOUS_IMAGE'),
  FIRST_IMAGE: () => moveTo('FIRST_IMAGE'),
  LAST_IMAGE: () => moveTo('LAST_IMAGE'),
  NEXT_SCENE: () => moveTo('NEXT_SCENE'),
  PREVIOUS_SCENE: () => moveTo('PREVIOUS_SCENE'),
  NEXT_IMAGE_LOOP_IN_SCENE: () => moveTo('NEXT_IMAGE_LOOP_IN_SCENE'),
  PREVIOUS_IMAGE_LOOP_IN_SCENE: () => moveTo('PREVIOUS_IMAGE_LOOP_IN_SCENE'),
  RATE_IMAGE_1: trigger => rateSelectedImages(1, trigger),
  RATE_IMAGE_2: trigger => rateSelectedImages(2, trigger),
  RATE_IMAGE_3: trigger => rateSelectedImages(3, trigger),
  RATE_IMAGE_4: trigger => rateSelectedImages(4, trigger),
  RATE_IMAGE_5: trigger => rateSelectedImages(5, trigger),
  INCREMENT_IMAGE_RATING: trigger => incrementImageRating(trigger),
  DECREMENT_IMAGE_RATING: trigger => decrementImageRating(trigger),
  CLEAR_STAR_RATING: trigger => rateSelectedImages(null, trigger),
  COLOR_IMAGE_RED: trigger => colorSelectedImages('Red', trigger),
  COLOR_IMAGE_YELLOW: trigger => colorSelectedImages('Yellow', trigger),
  COLOR_IMAGE_GREEN: trigger => colorSelectedImages('Green', trigger),
  COLOR_IMAGE_BLUE: trigger => colorSelectedImages('Blue', trigger),
  COLOR_IMAGE_PURPLE: trigger => colorSelectedImages('Purple', trigger),
  CLEAR_COLOR_RATING: trigger => colorSelectedImages(null, trigger),
  CLEAR_STAR_AND_COLOR_RATINGS: clearSelectedStarAndColorRatings,
  TAG_IMAGE: trigger => tagSelectedImages('tagged', trigger),
  UNTAG_IMAGE: trigger => tagSelectedImages('untagged', trigger),
  REJECT_IMAGE: trigger => tagSelectedImages('rejected', trigger),
  ROTATE_IMAGE_BACK: trigger => rotateSelectedImages('CCW', trigger),
  ROTATE_IMAGE_FORWARD: trigger => rotateSelectedImages('CW', trigger),
  TOGGLE_ZOOM: toggleManualZoom,
  TOGGLE_ZOOM_TO_FACE: toggleZoom,
  INCREASE_ZOOM_PRESET: trigger => stepZoomPreset(1, trigger),
  DECREASE_ZOOM_PRESET: trigger => stepZoomPreset(-1, trigger),
  RESET_ZOOM: resetView,
  NEXT_FACE: trigger => showNextFace(1, trigger),
  PREVIOUS_FACE: trigger => showNextFace(-1, trigger),
  TOGGLE_ZEN_MODE: toggleZenMode,
}
