import { storeReportedEvents } from '../analytics/workflows/reporting.ts'
import { leaveDeletionsToEngine } from '../clients/engine/files.ts'
import { windowLeaving } from '../core/actions.ts'
import { reportWorkflowError } from '../core/listeners.ts'
import { unsavedEdits } from '../images/unsaved.ts'
import { toast } from '../ui/toasts/toast.ts'
import { persistor } from './persistence/appPersistor.ts'
import { appStore } from './store.ts'

const LONGEST_MS = 3000

const steps: readonly ((how: { mayStay?: boolean }) => unknown)[] = [
  how => appStore.dispatch(windowLeaving(how)),
  () => persistor.flush(),
  leaveDeletionsToEngine,
  storeReportedEvents,
]

/**
 * Saves all pending work before the window closes. It resolves to false only if ratings or other decisions could not be
 * saved. Other steps that fail or hang do not delay closing.
 */
export async function savePendingWork(how: { mayStay?: boolean } = {}): Promise<boolean> {
  const others = Promise.all(steps.map(step => Promise.try(step, how).catch(reportWorkflowError)))
  const secured = Promise.all([savePendingDecisions(), others]).then(([areKept]) => areKept)
  const late = new Promise<boolean>(done => setTimeout(() => done(!unsavedEdits.size), LONGEST_MS))
  return Promise.race([secured, late])
}

async function savePendingDecisions(): Promise<boolean> {
  if (await unsavedEdits.secure()) return true
  tessaryApi.messages.send('use-reserve')
  return unsavedEdits.secure()
}

export async function restartApp(): Promise<void> {
  if (await savePendingWork()) tessaryApi.messages.send('restart-app')
  else toast.error({ messageId: 'quitting.alertModal.unsavedDecisions.description' })
}
