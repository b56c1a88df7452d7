import { storeReportedEvents } from '../analytics/workflow.ts'
import { windowLeaving } from '../core/actions.ts'
import { reportWorkflowError } from '../core/listeners.ts'
import { unsavedEdits } from '../images/unsaved.ts'
import { persistor } from './rootWorkflow.ts'
import { appStore } from './store.ts'

const LONGEST_MS = 3000

/** Before the window goes: resolves when nothing can be lost any more. A storage that fails or hangs keeps nobody. */
export async function secureWork(): Promise<void> {
  appStore.dispatch(windowLeaving())
  const secured = Promise.all([unsavedEdits.secure(), persistor.flush(), storeReportedEvents()])
  await Promise.race([secured, new Promise(done => setTimeout(done, LONGEST_MS))]).catch(reportWorkflowError)
}

export async function restartApp(): Promise<void> {
  await secureWork()
  tessaryApi.messages.send('restart-app')
}
