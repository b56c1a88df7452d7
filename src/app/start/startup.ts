import { installedAppsEvent } from '../../analytics/events/application.ts'
import { networkStatus } from '../../clients/cloud/networkStatus.ts'
import { markQuorrinReady } from '../../clients/engine/ready.ts'
import { initiateAuthFlow } from '../../clients/signIn/state.ts'
import { authTokenStore } from '../../clients/signIn/tokens.ts'
import { requestBootstrap, requestSignInGate } from '../../core/actions.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { appHistory } from '../../core/appHistory.ts'
import { listen, reportWorkflowError } from '../../core/listeners.ts'
import { log, reportError } from '../../core/log.ts'
import { persistedNullableFlag } from '../../core/persistedValue.ts'
import { isAppRoute, isFinal, routes } from '../../core/routes.ts'
import type { AppStore } from '../../core/store.ts'
import { unsavedEdits } from '../../images/unsaved.ts'
import { readProjects } from '../../projects/requests.ts'
import { updateInstalledPhotoApplications } from '../../ship/state.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { bootstrapWorkflow } from './bootstrap.ts'
import { listenForQuorrinCrash } from './failures.ts'
import { announceReady } from './opening.ts'
import { settled } from './settled.ts'

/** The engine starts together with the window. Asking often costs little, while each pause delays the first picture. */
const QUORRIN_POLL_INTERVAL_MS = 50
const QUORRIN_WAIT_TIMEOUT_MS = 600_000

/** Runs the start of the page, up to the sign-in or the user's first screen. */
export async function startupWorkflow(store: AppStore): Promise<void> {
  listen({ actionCreator: requestSignInGate, effect: () => showErrorPageOnFailure(signInGate(store)) })
  listen({ actionCreator: requestBootstrap, effect: () => showErrorPageOnFailure(bootstrapWorkflow(store)) })
  listenForQuorrinCrash(store)
  await showErrorPageOnFailure(start(store))
}

/** Shows the error page if the start fails, so that nobody is left with a spinner. */
async function showErrorPageOnFailure(work: Promise<void>): Promise<void> {
  try {
    await work
  } catch (error) {
    reportWorkflowError(error)
    if (!isAppRoute(appHistory.getSnapshot().pathname)) appHistory.replace(routes.errorPage, { errorCode: 'ERR103' })
  }
}

async function start(store: AppStore): Promise<void> {
  // must come before images are read, so that they include changes not saved in the last session
  const restored = unsavedEdits.restore().catch(reportWorkflowError)
  const [isReady] = await Promise.all([waitForQuorrin(), restored])
  if (!isReady) {
    if (isFinal(appHistory.getSnapshot())) return // the engine was given up, and a page already says so
    toast.error({ messageId: 'preload.error.quorrinNotReady' }, { survivesNavigation: true })
    return appHistory.replace(routes.errorPage, { errorCode: 'ERR104' })
  }
  store.dispatch(markQuorrinReady())
  authTokenStore.initializeAutomaticRefresh()
  await signInGate(store, { areProjectsRead: true })
  await settled()
  void detectInstalledPhotoApps(store)
  void recordMachinePercentile()
}

/** Leads a signed-in user to the first screen, with or without a network, and everybody else to the sign-in. */
export async function signInGate(store: AppStore, given?: { areProjectsRead: boolean }): Promise<void> {
  const { validOfflineSession, validOnlineSession } = authTokenStore
  const isSignedIn = networkStatus.isOffline ? validOfflineSession : validOnlineSession
  if (!isSignedIn) store.dispatch(initiateAuthFlow())
  const announced = announceReady()
  if (isSignedIn) await bootstrapWorkflow(store, given)
  await announced
}

/** Waits until the engine answers. Returns false if it never does. */
async function waitForQuorrin(): Promise<boolean> {
  const end = performance.now() + QUORRIN_WAIT_TIMEOUT_MS
  while (await readProjects()) {
    if (performance.now() > end || isFinal(appHistory.getSnapshot())) return false
    await new Promise(done => setTimeout(done, QUORRIN_POLL_INTERVAL_MS))
  }
  return true
}

async function detectInstalledPhotoApps({ dispatch }: AppStore): Promise<void> {
  const [error, found] = await tessaryApi.fileHelper.getInstalledPhotoApps()
  if (error) {
    log.info('Error detecting installed applications', String(error))
    return reportError(error)
  }
  trackAnalyticsEvent(installedAppsEvent(found))
  const installedPhotoApplicationsAndVersions = Object.fromEntries(found.map(app => [app.id, app]))
  dispatch(updateInstalledPhotoApplications({ installedPhotoApplicationsAndVersions }))
}

async function recordMachinePercentile(): Promise<void> {
  const isLowEnd = persistedNullableFlag('is-25th-percentile-machine')
  if (isLowEnd.get() === null) isLowEnd.set(await tessaryApi.systemInfoHelper.is25thPercentileMachine())
}
