/*
 * Puts the page together and starts it. Importing it takes effect at once: the app's messages, the
 * commands and the key listeners are registered before `start` waits for anything. `start` then
 * loads what was saved, draws the app, fetches the projects and restores unsaved edits, and opens
 * the engine's event stream last. All these parts meet in `appStore`.
 */
import { createRoot } from 'react-dom/client'
import type { EngineEventName } from '../clients/engine/events.ts'
import { openEngineEvents } from '../clients/engine/events.ts'
import { notifyStreamOpened } from '../clients/engine/streamState.ts'
import { authTokenStore } from '../clients/signIn/tokens.ts'
import { createKeyHandler, groupShortcuts } from '../commands/keyboard.ts'
import { provideCommands, runCommand } from '../commands/runCommand.ts'
import { projectEvents } from '../projects/engineEvents.ts'
import { fetchProjects, openFolder } from '../projects/workflows.ts'
import { viewerCommands } from '../viewer/commands.ts'
import { imageEvents } from '../viewer/engineEvents.ts'
import { previews, thumbnails } from '../viewer/pictures/stage.ts'
import { unsavedEdits } from '../viewer/unsaved.ts'
import { App } from './App.tsx'
import { redo, undo } from './history.ts'
import { platform } from './platform.ts'
import { persistor, startRootWorkflowOnce } from './rootWorkflow.ts'
import { markQuorrinReady } from './state.ts'
import { appStore } from './store.ts'

tessaryApi.messages.on('confirm-app-quit', () => tessaryApi.messages.send('confirm-app-quit'))
tessaryApi.messages.on('create-project', (_, path) => void openFolder(path))

provideCommands({
  ...viewerCommands,
  // These entries follow the spread, so they would win over viewer commands of the same name.
  PROJECT_UNDO: () => appStore.dispatch(undo()),
  PROJECT_REDO: () => appStore.dispatch(redo()),
})
/**
 * Read from the store at each call, so the answer follows the current state. An open dialog turns
 * all three off; rating also needs an active image.
 */
const tokens = () => {
  const { modals, projects, viewer } = appStore.getState()
  const shown = !!projects.activeProjectId && !modals.activeModal
  return { projectFocused: shown, isSceneOrLoupeView: shown, ratingEnabled: shown && !!viewer.activeImageId }
}
const handleKey = createKeyHandler(groupShortcuts(platform), tokens, runCommand)
addEventListener('keydown', handleKey)
addEventListener('keyup', handleKey)

void start()

async function start(): Promise<void> {
  // The workflow and the first render wait until all three are done.
  await Promise.all([tessaryApi.init(), persistor.restored, authTokenStore.load()])
  startRootWorkflowOnce()
  createRoot(document.getElementById('root')!).render(<App />)

  await Promise.all([fetchProjects(), unsavedEdits.restore()]) // images that are read from now on show these edits
  appStore.dispatch(markQuorrinReady())
  // If both maps handled the same event, the handler from `imageEvents` would win.
  const handlers = { ...projectEvents, ...imageEvents }
  openEngineEvents(Object.keys(handlers) as EngineEventName[], handlers, () => {
    notifyStreamOpened()
    // What failed or was missed while the engine was away.
    previews.retry()
    thumbnails.retry()
    void fetchProjects()
  })
  tessaryApi.messages.send('analytics-ready')
}
