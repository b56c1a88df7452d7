import { cloudApi } from '../../clients/cloud/api.ts'
import { isVersionMarkedDeprecated } from '../../clients/cloud/deprecation.ts'
import { request } from '../../clients/engine/request.ts'
import { getFlagPayload, isFeatureEnabled, waitForFeatureFlags } from '../../clients/flags/flags.ts'
import { fetchAccounts, fetchUser, recallAccount } from '../../clients/signIn/account.ts'
import { authTokenStore } from '../../clients/signIn/tokens.ts'
import { bootstrapCompleted } from '../../core/actions.ts'
import { appHistory } from '../../core/appHistory.ts'
import { debugSwitches } from '../../core/debugSwitches.ts'
import { reportWorkflowError } from '../../core/listeners.ts'
import { log } from '../../core/log.ts'
import { routes } from '../../core/routes.ts'
import type { AppStore } from '../../core/store.ts'
import { fetchProjects, openFolder, openProject } from '../../home/workflows.ts'
import { selectActiveProjectId, selectProjectById, selectSavedProjectState } from '../../projects/select.ts'
import { clearSavedProjectState } from '../../projects/state.ts'
import { handleStartupApiError, type StartupFailure } from './failures.ts'
import { announceReady, takeFolder } from './opening.ts'
import { projectBeforeCrash } from './place.ts'
import { settled } from './settled.ts'

/**
 * Loads the world of whoever has signed in, and opens the first screen. An account that is known from an earlier run is
 * checked beside the work, never before it. `areProjectsRead`: the engine has just listed them.
 */
export async function bootstrapWorkflow(store: AppStore, { areProjectsRead = false } = {}): Promise<void> {
  const { session } = authTokenStore
  const hasLeft = () => authTokenStore.session !== session
  const isKnown = recallAccount(store.dispatch)
  const account = readAccount(store)
  if (isKnown) void account.then(failure => failure?.status === 401 && handleStartupApiError(failure))

  if (debugSwitches.triggerErr02.get()) {
    debugSwitches.triggerErr02.clear()
    return handleStartupApiError({ url: '/projects', status: 504, data: 'Timeout - Simulated for testing' })
  }
  const failure = (isKnown ? undefined : await account) ?? (areProjectsRead ? undefined : await readProjects())
  if (hasLeft()) return
  if (failure) return handleStartupApiError(failure)
  if (isVersionMarkedDeprecated()) return appHistory.replace(routes.deprecatedVersion)
  if (await isPrototypeWithdrawn()) return appHistory.replace(routes.deprecatedPrototype)
  if (hasLeft()) return

  store.dispatch(bootstrapCompleted())
  await openFirstProject(store)
  if (hasLeft()) return
  if (!selectActiveProjectId(store.getState())) appHistory.replace(routes.projectsHome)
  void authTokenStore.tellEngine()
  void tessaryApi.runManager.notifyVersionHasRun(tessaryApi.app.version!).catch(reportWorkflowError)
  void registerThisDevice()
  void syncLightroomClassicPlugin()
}

async function readAccount({ dispatch }: AppStore): Promise<StartupFailure | undefined> {
  const failures = await Promise.all([fetchUser(dispatch), fetchAccounts(dispatch)])
  return failures.find(failure => failure?.status === 401) ?? failures.find(Boolean)
}

async function readProjects(): Promise<StartupFailure | undefined> {
  const error = await fetchProjects()
  return error && { ...error, url: '/projects' }
}

/**
 * What the program was opened with, else the project that is open still, else the one that was before an update or a
 * crash, if any.
 */
async function openFirstProject({ dispatch, getState }: AppStore): Promise<void> {
  await announceReady()
  const folder = takeFolder()
  const state = getState()
  const former = selectSavedProjectState(state)?.activeProjectId ?? projectBeforeCrash()
  dispatch(clearSavedProjectState())
  if (folder) await openFolder(folder)
  else if (selectActiveProjectId(state)) appHistory.replace(routes.projectOpenLoupeView)
  else if (selectProjectById(state, former)) await openProject(former!)
}

async function isPrototypeWithdrawn(): Promise<boolean> {
  const { prototypeName } = tessaryApi
  if (!prototypeName) return false
  await waitForFeatureFlags()
  const supported = getFlagPayload('featurePrototypes')
  return !Array.isArray(supported) || !(supported.includes(prototypeName) || supported.includes('*'))
}

async function registerThisDevice(): Promise<void> {
  await settled()
  const { serial } = await tessaryApi.systemInfoHelper.systemInfo.system().catch(() => ({ serial: undefined }))
  const { error } = await cloudApi.registerDevice({ machineId: serial, installId: await tessaryApi.getInstallId() })
  if (error) console.warn('Error registering device:', error)
}

/** Only the answer of the flag service decides: without one the plug-in stays as it is. */
async function syncLightroomClassicPlugin(): Promise<void> {
  if (!(await waitForFeatureFlags())) return
  const { error } = await request(isFeatureEnabled('shipViaPlugin') ? 'installPlugin' : 'uninstallPlugin', {})
  if (error) log.warn('The plug-in of the editing program could not be brought up to date', error)
}
