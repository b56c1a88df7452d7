/*
 * Registers the handlers of commands, then passes key events and clicks in the system menu on to
 * them. Both routes end in runCommand with the trigger that caused them, so a handler can treat a
 * key press and a menu click differently. Every call adds further listeners, so the workflow is
 * meant to run once per window.
 */
import { createKeyHandler } from '../../commands/keyboard.ts'
import { isProvided, provideCommands, runCommand } from '../../commands/runCommand.ts'
import { selectGroupedShortcuts } from '../../commands/select.ts'
import { preferenceActionsOf } from '../../commands/usePreferenceActions.ts'
import { whenExpressionTokenValues } from '../../commands/whenTokens.ts'
import { redo, undo } from '../../images/history.ts'
import { selectFilmstripPosition, selectRatingsAutoAdvance } from '../../preferences/select.ts'
import { selectActiveModal, showModal } from '../../ui/modal/state.ts'
import { assignFirstArrow } from '../../viewer/firstArrow.ts'
import { viewerToastHandle } from '../../viewer/viewerToast.ts'
import { roomCommands } from '../rooms.ts'
import { appStore } from '../store.ts'
import { troubleshootingCommands } from '../updates/troubleshooting.tsx'

/** Connects keys and the menu to the commands. */
export function commandsWorkflow(): void {
  const { toggleRatingAutoAdvance, toggleClearOnReRate, toggleFilmstripPosition, toggleFilmstripVisibility } =
    preferenceActionsOf(appStore)
  for (const commands of roomCommands) provideCommands(commands)
  provideCommands({
    ...troubleshootingCommands,
    PROJECT_UNDO: () => appStore.dispatch(undo()),
    PROJECT_REDO: () => appStore.dispatch(redo()),
    TOGGLE_AUTO_ADVANCE: trigger => {
      toggleRatingAutoAdvance()
      if (trigger !== 'key_press') return // the menu already shows the state
      const on = String(selectRatingsAutoAdvance(appStore.getState()))
      viewerToastHandle.showTextToast({ id: 'viewer.toast.autoAdvance', values: { on } })
    },
    TOGGLE_CLEAR_ON_DUPLICATE_RATING: () => toggleClearOnReRate(),
    // The menu names the position it wants, and choosing the current one again changes nothing.
    // Keys name none, so they switch every time.
    TOGGLE_FILMSTRIP_LOCATION: (trigger, wanted) => {
      if (wanted !== selectFilmstripPosition(appStore.getState())) toggleFilmstripPosition(trigger)
    },
    TOGGLE_FILMSTRIP_VISIBILITY: toggleFilmstripVisibility,
    OPEN_PREFERENCES() {
      if (!selectActiveModal(appStore.getState())) appStore.dispatch(showModal({ type: 'preferences' }))
    },
  })
  // Rows and tokens are passed as functions, so that each key event is judged by the shortcuts,
  // state and focus of that moment.
  const handleKey = createKeyHandler({
    rows: () => selectGroupedShortcuts(appStore.getState()),
    tokens: () => whenExpressionTokenValues(appStore.getState(), document.activeElement),
    isProvided,
    run: (action, { accelerator, isRelease }) =>
      runCommand(assignFirstArrow(appStore, action, accelerator), 'key_press', isRelease && 'release'),
  })
  addEventListener('keydown', handleKey)
  // Releases go through the same handler, as some commands also act when the key comes up; they
  // receive 'release' as payload.
  addEventListener('keyup', handleKey)
  // Prevents selecting all text of the page. Only text fields may do this.
  addEventListener('selectstart', event => event.target === document.body && event.preventDefault())
  // An item chosen by its accelerator counts as a key press, so auto-advance, for example, shows
  // its toast then as well.
  tessaryApi.messages.on('system-menu-item-clicked', (_, { action, payload, triggeredByAccelerator }) =>
    runCommand(action, triggeredByAccelerator ? 'key_press' : 'menu_click', payload),
  )
}
