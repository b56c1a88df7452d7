import type { CommandAction } from '../commands/model/table.ts'
import { moveTo } from './moves.ts'
import {
  clearSelectedRatings,
  colorSelectedImages,
  rateSelectedImages,
  stepSelectedRatings,
  tagSelectedImages,
} from './ratings.ts'

export const viewerCommands: Partial<Record<CommandAction, () => void>> = {
  NEXT_IMAGE: () => moveTo('NEXT_IMAGE'),
  PREVIOUS_IMAGE: () => moveTo('PREVIOUS_IMAGE'),
  FIRST_IMAGE: () => moveTo('FIRST_IMAGE'),
  LAST_IMAGE: () => moveTo('LAST_IMAGE'),
  NEXT_SCENE: () => moveTo('NEXT_SCENE'),
  PREVIOUS_SCENE: () => moveTo('PREVIOUS_SCENE'),
  NEXT_IMAGE_LOOP_IN_SCENE: () => moveTo('NEXT_IMAGE_LOOP_IN_SCENE'),
  PREVIOUS_IMAGE_LOOP_IN_SCENE: () => moveTo('PREVIOUS_IMAGE_LOOP_IN_SCENE'),
  RATE_IMAGE_1: () => rateSelectedImages(1),
  RATE_IMAGE_2: () => rateSelectedImages(2),
  RATE_IMAGE_3: () => rateSelectedImages(3),
  RATE_IMAGE_4: () => rateSelectedImages(4),
  RATE_IMAGE_5: () => rateSelectedImages(5),
  INCREMENT_IMAGE_RATING: () => stepSelectedRatings('increment'),
  DECREMENT_IMAGE_RATING: () => stepSelectedRatings('decrement'),
  CLEAR_STAR_RATING: () => rateSelectedImages(null),
  COLOR_IMAGE_RED: () => colorSelectedImages('Red'),
  COLOR_IMAGE_YELLOW: () => colorSelectedImages('Yellow'),
  COLOR_IMAGE_GREEN: () => colorSelectedImages('Green'),
  COLOR_IMAGE_BLUE: () => colorSelectedImages('Blue'),
  COLOR_IMAGE_PURPLE: () => colorSelectedImages('Purple'),
  CLEAR_COLOR_RATING: () => colorSelectedImages(null),
  CLEAR_STAR_AND_COLOR_RATINGS: clearSelectedRatings,
  TAG_IMAGE: () => tagSelectedImages('tagged'),
  UNTAG_IMAGE: () => tagSelectedImages('untagged'),
  REJECT_IMAGE: () => tagSelectedImages('rejected'),
}
