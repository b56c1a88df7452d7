import { storeReportedEvents } from '../analytics/workflows/reporting.ts'
import { windowLeaving } from '../core/actions.ts'
import { reportWorkflowError } from '../core/listeners.ts'
import { unsavedEdits } from '../images/unsaved.ts'
import { persistor } from './persistence/appPersistor.ts'
import { appStore } from './store.ts'

const LONGEST_MS = 3000

const steps: readonly ((how: { mayStay?: boolean }) => unknown)[] = [
  how => appStore.dispatch(windowLeaving(how)),
  () => unsavedEdits.secure(),
  () => persistor.flush(),
  storeReportedEvents,
]

/** Before the window goes: resolves when nothing can be lost any more. What fails or hangs keeps nobody. */
export async function secureWork(how: { mayStay?: boolean } = {}): Promise<void> {
  const secured = Promise.all(steps.map(step => Promise.try(step, how).catch(reportWorkflowError)))
  await Promise.race([secured, new Promise(done => setTimeout(done, LONGEST_MS))])
}

export async function restartApp(): Promise<void> {
  await secureWork()
  tessaryApi.messages.send('restart-app')
}
