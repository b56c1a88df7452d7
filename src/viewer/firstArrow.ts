import type { CommandAction } from '../commands/model/table.ts'
import { selectArrowControlSetting } from '../commands/select.ts'
import { routes } from '../core/routes.ts'
import type { AppStore } from '../core/store.ts'
import { selectRoute } from '../core/surroundings.ts'
import { selectZoomActive } from '../images/select.ts'
import { ArrowControlSetting } from '../preferences/model/preferences.ts'
import { preferencesActions } from '../preferences/state.ts'
import { selectIsZenModeOpen } from '../ui/modal/state.ts'

const { imageLeftRightFaceUpDown, imageUpDownFaceLeftRight } = ArrowControlSetting
const byKey: Record<string, { layout: ArrowControlSetting; action: CommandAction }> = {
  ArrowLeft: { layout: imageLeftRightFaceUpDown, action: 'PREVIOUS_IMAGE' },
  ArrowRight: { layout: imageLeftRightFaceUpDown, action: 'NEXT_IMAGE' },
  ArrowUp: { layout: imageUpDownFaceLeftRight, action: 'PREVIOUS_IMAGE' },
  ArrowDown: { layout: imageUpDownFaceLeftRight, action: 'NEXT_IMAGE' },
}
const plainMoves = ['NEXT_IMAGE', 'PREVIOUS_IMAGE', 'NEXT_SCENE', 'PREVIOUS_SCENE']

let firstArrowKeyHandled = false
/** Whether the application runs for the first time on this machine and no arrow key has been pressed yet. */
export const isFirstAppRun = (): boolean => !firstArrowKeyHandled && tessaryApi.runManager.isFirstRun()

/** Keeps the arrow keys as they are, once a lesson has taught what they do. */
export function keepArrowLayout(): void {
  firstArrowKeyHandled = true
}

/** Makes a new user's first arrow key move to the next or previous photograph, and keeps that pair of arrows for it. */
export function assignFirstArrow(
  { getState, dispatch }: Pick<AppStore, 'getState' | 'dispatch'>,
  action: string,
  accelerator = '',
): string {
  const pressed = byKey[accelerator]
  const state = getState()
  // in the grid, all arrows move between photographs; in the zoom, they go from face to face
  const isPlain =
    !selectZoomActive(state) && (selectRoute(state) !== routes.projectOpenGridView || selectIsZenModeOpen(state))
  if (firstArrowKeyHandled || !pressed || !isPlain || !plainMoves.includes(action)) return action
  const isNew = isFirstAppRun()
  firstArrowKeyHandled = true
  const layout = selectArrowControlSetting(state)
  // whoever has another layout than the usual one has chosen it
  if (!isNew || layout !== imageUpDownFaceLeftRight || layout === pressed.layout) return action
  dispatch(preferencesActions.setArrowControlSetting(pressed.layout))
  return pressed.action
}
