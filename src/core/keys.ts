/*
 * Connects the keyboard to the application. It first provides the commands by name, then listens
 * for keys and looks up the shortcuts and the conditions for them in the store. A matching action
 * passes through `heedFirstArrow`, and what that returns is run as the command.
 */
import { createKeyHandler } from '../commands/keyboard.ts'
import { provideCommands, runCommand } from '../commands/runCommand.ts'
import { selectGroupedShortcuts, selectRatingsAutoAdvance } from '../commands/select.ts'
import { preferenceActionsOf } from '../commands/usePreferenceActions.ts'
import { viewerCommands } from '../viewer/commands.ts'
import { heedFirstArrow } from '../viewer/firstArrow.ts'
import { viewerToastHandle } from '../viewer/viewerToast.ts'
import { redo, undo } from './history.ts'
import { showModal } from './state.ts'
import { appStore } from './store.ts'

/** Keys run commands while a project is on the screen. */
export function keysWorkflow(): void {
  // Meant to run once per page: the listeners added at the end are not removed here.
  const { toggleRatingAutoAdvance, toggleFilmstripPosition, toggleFilmstripVisibility } = preferenceActionsOf(appStore)
  provideCommands({
    ...viewerCommands,
    PROJECT_UNDO: () => appStore.dispatch(undo()),
    PROJECT_REDO: () => appStore.dispatch(redo()),
    TOGGLE_AUTO_ADVANCE: () => {
      toggleRatingAutoAdvance()
      // Read from the store after the toggle, so that the toast shows the new setting and not the
      // former one.
      const on = String(selectRatingsAutoAdvance(appStore.getState()))
      viewerToastHandle.showTextToast({ id: 'viewer.toast.autoAdvance', values: { on } })
    },
    TOGGLE_FILMSTRIP_LOCATION: () => toggleFilmstripPosition('key_press'),
    TOGGLE_FILMSTRIP_VISIBILITY: () => toggleFilmstripVisibility('key_press'),
    OPEN_PREFERENCES: () => appStore.dispatch(showModal({ type: 'preferences' })),
  })
  // A function, so that the conditions follow the state of the moment instead of that at the
  // start.
  const tokens = () => {
    const { modals, projects, viewer, surroundings } = appStore.getState()
    const isAnyProjectView = !!projects.activeProjectId && surroundings.route.startsWith('/project/')
    // An open modal turns off all conditions except `isAnyProjectView`, which depends only on
    // project and route.
    const shown = isAnyProjectView && !modals.activeModal
    return {
      isAnyProjectView,
      projectFocused: shown,
      projectShortcut: shown,
      isSceneOrLoupeView: shown,
      ratingEnabled: shown && !!viewer.activeImageId,
    }
  }
  const handleKey = createKeyHandler(
    () => selectGroupedShortcuts(appStore.getState()),
    tokens,
    (action, { accelerator }) => runCommand(heedFirstArrow(appStore, action, accelerator)),
  )
  addEventListener('keydown', handleKey)
  addEventListener('keyup', handleKey)
}
