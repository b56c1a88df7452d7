import { connectInThread } from '../../clients/connection.ts'
import { fetchAccountsSuccess } from '../../clients/signIn/state.ts'
import { authTokenStore } from '../../clients/signIn/tokens.ts'
import { afterReportedEvents, analytics } from '../../core/analytics.ts'
import { listen } from '../../core/listeners.ts'
import type { AppStore } from '../../core/store.ts'
import { EventsSocket } from '../eventsSocket.ts'
import { describeMachine, type MachineDescription } from '../machine.ts'
import { Delivery } from '../queue/delivery.ts'
import { EventQueue } from '../queue/queue.ts'
import { UsageEvents, withMachine } from '../usageEvents.ts'
import { actionEventsWorkflow } from './actionEvents.ts'
import { engineRelayWorkflow } from './engineRelay.ts'
import { sessionWorkflow } from './session.ts'

let machine: MachineDescription | undefined

const queue = new EventQueue(() => void delivery.wake())
const socket = new EventsSocket(isAgain => void delivery.resume(isAgain), connectInThread)
const delivery = new Delivery(queue, {
  get isReady() {
    return socket.isReady
  },
  deliver: command => socket.deliver(command),
  complete: command => withMachine(command, machine!),
})

/**
 * Stores usage events from the first moment on. They are sent, and the machine is described, only after the first
 * screen has `settled`.
 */
export async function analyticsWorkflow(store: AppStore, settled: Promise<void>): Promise<void> {
  actionEventsWorkflow()
  sessionWorkflow(store, settled)
  void engineRelayWorkflow(store)

  const events = new UsageEvents(await tessaryApi.getInstallId().catch(() => ''), {
    queue: command => queue.add(command),
    sendNow(command) {
      if (socket.isReady) socket.sendNow(command)
      return socket.isReady
    },
  })
  followUser(events)
  analytics.connect(events)
  addEventListener('pagehide', () => void queue.flush())

  await settled
  machine = await describeMachine()
  await queue.begin()
  socket.open()
}

/** Stores all reported events. Call it before the window closes. */
export const storeReportedEvents = (): Promise<unknown> =>
  new Promise<void>(afterReportedEvents).then(() => queue.flush())

/** Assigns each event to the user who was signed in when it was reported, including the sign-out. */
function followUser(events: UsageEvents): void {
  let userId = authTokenStore.getUserId()
  const nameUser = () => {
    events.user = userId === null ? {} : { user_id: userId }
  }
  nameUser()
  authTokenStore.subscribe(() => {
    const now = authTokenStore.getUserId()
    if (now === userId) return
    const wasSignedIn = userId !== null
    userId = now
    // the action that changed the user may still report its own event
    queueMicrotask(() =>
      afterReportedEvents(() => {
        nameUser()
        if (wasSignedIn) socket.renew()
        else socket.authenticateEventsSocket()
      }),
    )
  })
  listen({
    actionCreator: fetchAccountsSuccess,
    effect: ({ payload: [account] }) =>
      afterReportedEvents(() => {
        if (userId !== null) events.user = { user_id: userId, ...(account && { account_id: account.id }) }
      }),
  })
}
