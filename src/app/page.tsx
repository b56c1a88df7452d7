/*
 * Starts the app's window: failure watching first, then a render as soon as the saved state is
 * back, and the workflows last.
 */
import { createRoot } from 'react-dom/client'
import { authTokenStore } from '../clients/signIn/tokens.ts'
import { reportWorkflowError } from '../core/listeners.ts'
import { paceAnimations } from '../ui/pacedAnimations.ts'
import { AppRootElement } from './App.tsx'
import { watchForFailures } from './crashReports.ts'
import { persistor } from './persistence/appPersistor.ts'
import { answerQuitRequests } from './quitting.ts'
import { startRootWorkflowOnce } from './rootWorkflow.ts'
import { commandsWorkflow } from './workflows/commands.ts'

watchForFailures()
paceAnimations()
answerQuitRequests()
if (tessaryApi.environment.isBenchmarkTest) localStorage.clear() // each benchmark must be a first start
/**
 * Started here but awaited after the render, so it runs alongside the restoring and does not hold
 * up the first picture.
 */
const known = Promise.all([tessaryApi.init(), authTokenStore.load().catch(reportWorkflowError)])

await persistor.restored // contains the theme and the language
createRoot(document.getElementById('root')!).render(<AppRootElement />)
// The workflows start no sooner than init and the token load have finished.
await known
startRootWorkflowOnce()
commandsWorkflow()
