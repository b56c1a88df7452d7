/*
 * Moves the thumbnail width of the grid one step along `gridThumbnailWidths` per command, starting
 * from the width that the store holds at that moment.
 */
import type { CommandAction } from '../../commands/model/table.ts'
import { preferenceActionsOf } from '../../commands/usePreferenceActions.ts'
import { appStore } from '../../core/store.ts'
import { gridThumbnailWidths } from '../../preferences/model/preferences.ts'
import { selectGridThumbnailWidth } from '../../preferences/select.ts'

/** Makes the cells of the grid wider or narrower. */
function stepThumbnailWidth(step: 1 | -1): void {
  const now = (gridThumbnailWidths as readonly number[]).indexOf(selectGridThumbnailWidth(appStore.getState()))
  // Below the smallest width the index stays at 0. Beyond the largest there is no entry, so
  // nothing is set.
  const next = gridThumbnailWidths[Math.max(0, now + step)]
  if (next) preferenceActionsOf(appStore).setGridViewThumbnailWidth(next)
}

export const listCommands: Partial<Record<CommandAction, () => void>> = {
  INCREASE_THUMB_WIDTH: () => stepThumbnailWidth(1),
  DECREASE_THUMB_WIDTH: () => stepThumbnailWidth(-1),
}
