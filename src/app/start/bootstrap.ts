import { cloudApi } from '../../clients/cloud/api.ts'
import { isVersionMarkedDeprecated } from '../../clients/cloud/deprecation.ts'
import { request } from '../../clients/engine/request.ts'
import { getFlagPayload, isFeatureEnabled, waitForFeatureFlags } from '../../clients/flags/flags.ts'
import { fetchAccounts, fetchUser, loadCachedAccount } from '../../clients/signIn/account.ts'
import { authTokenStore } from '../../clients/signIn/tokens.ts'
import { bootstrapCompleted } from '../../core/actions.ts'
import { appHistory } from '../../core/appHistory.ts'
import { debugSwitches } from '../../core/debugSwitches.ts'
import { reportWorkflowError } from '../../core/listeners.ts'
import { log } from '../../core/log.ts'
import { isWorkRoute, routes, viewRoute } from '../../core/routes.ts'
import type { AppStore } from '../../core/store.ts'
import { openDraftProject } from '../../home/tabs/open.ts'
import { selectViewToOpen, showProject } from '../../home/workflows/opening.ts'
import { unsavedEdits } from '../../images/unsaved.ts'
import { selectIsOnboardingComplete, startOnboarding } from '../../onboarding/state.ts'
import { isProjectListed } from '../../projects/model/project.ts'
import { readProjects } from '../../projects/requests.ts'
import { selectProjectById, selectProjectCount, selectSavedProjectState } from '../../projects/select.ts'
import { clearSavedProjectState } from '../../projects/state.ts'
import { tabManager } from '../../projects/tabManager.ts'
import { handleStartupApiError, type StartupFailure } from './failures.ts'
import { announceReady, takeFolder } from './opening.ts'
import { projectBeforeCrash } from './projectAfterCrash.ts'
import { settled } from './settled.ts'

/** How long loading the project from before an update may take. */
const RESTORE_WITHIN_MS = 4000

let lastRun = 0

/**
 * Loads the data of the signed-in user, and opens the first screen. A known account is checked in the background, so
 * that the photographer does not have to wait for it. `areProjectsRead` means that the projects have just been read.
 * Another sign-in during the start runs this again, and ends the earlier run.
 */
export async function bootstrapWorkflow(store: AppStore, { areProjectsRead = false } = {}): Promise<void> {
  const { session } = authTokenStore
  const run = ++lastRun
  const hasLeft = () => authTokenStore.session !== session || run !== lastRun
  const isKnown = loadCachedAccount(store.dispatch)
  const account = readAccount(store)
  if (isKnown) void leaveIfCloudRejects(account, hasLeft).catch(reportWorkflowError)

  if (debugSwitches.triggerErr02.get()) {
    debugSwitches.triggerErr02.clear()
    return handleStartupApiError({ url: '/projects', status: 504, data: 'Timeout - Simulated for testing' })
  }
  const failure = (isKnown ? undefined : await account) ?? (areProjectsRead ? undefined : await readProjectsAtStart())
  if (hasLeft()) return
  if (failure) return handleStartupApiError(failure)
  if (isVersionMarkedDeprecated()) return appHistory.replace(routes.deprecatedVersion)
  if (await isPrototypeWithdrawn()) return appHistory.replace(routes.deprecatedPrototype)
  if (hasLeft()) return

  store.dispatch(bootstrapCompleted())
  await openFirstProject(store)
  if (hasLeft()) return
  void authTokenStore.sendUserToEngine()
  void tessaryApi.runManager.notifyVersionHasRun(tessaryApi.app.version!).catch(reportWorkflowError)
  void registerThisDevice()
  void syncLightroomClassicPlugin()
}

/**
 * Signs out or shows the page for an unsupported version, if the cloud says so. It first saves photographs that were
 * rated in the meantime.
 */
async function leaveIfCloudRejects(
  account: Promise<StartupFailure | undefined>,
  hasLeft: () => boolean,
): Promise<void> {
  const failure = await account
  const isRefused = failure?.status === 401
  if (!isRefused && !isVersionMarkedDeprecated()) return
  await unsavedEdits.secure()
  if (hasLeft()) return
  if (isRefused) handleStartupApiError(failure)
  else appHistory.replace(routes.deprecatedVersion)
}

async function readAccount({ dispatch }: AppStore): Promise<StartupFailure | undefined> {
  const failures = await Promise.all([fetchUser(dispatch), fetchAccounts(dispatch)])
  return failures.find(failure => failure?.status === 401) ?? failures.find(Boolean)
}

async function readProjectsAtStart(): Promise<StartupFailure | undefined> {
  const error = await readProjects()
  return error && { ...error, url: '/projects' }
}

/**
 * Opens the first project after a sign-in. In this order: the view that is already open, the folder passed to the
 * program, the project that is still open, the one from before an update or a crash, or all projects. A user without
 * projects creates the first one.
 */
async function openFirstProject(store: AppStore): Promise<void> {
  await announceReady()
  const folder = takeFolder()
  const state = store.getState()
  const beforeUpdate = selectSavedProjectState(state)?.activeProjectId
  const beforeCrash = selectProjectById(state, projectBeforeCrash())
  const openTab = tabManager.getActiveTab()
  store.dispatch(clearSavedProjectState())
  if (folder) openDraftProject({ trigger: 'drag_drop', filePaths: [folder] })
  else if (isWorkRoute(appHistory.getSnapshot().pathname)) return
  else if (openTab?.entityType === 'project') appHistory.replace(viewRoute(selectViewToOpen(state, openTab.entityId)))
  else if (selectProjectById(state, beforeUpdate)) await restorePreUpdateProject(beforeUpdate!)
  else if (beforeCrash && isProjectListed(beforeCrash))
    tabManager.open({ entityType: 'project', entityId: beforeCrash.id }, { trigger: 'post_crash_restore' })
  else if (!selectProjectCount(state)) await beginFirstProject(store)
  else if (openTab) tabManager.blur({ trigger: 'signed_in_again' })
  else appHistory.replace(routes.projectsHome)
}

/**
 * Creates the first project. New users first see the tutorial, if the feature flags say so, which may still be loading.
 */
async function beginFirstProject({ getState, dispatch }: AppStore): Promise<void> {
  const { session } = authTokenStore
  if (!selectIsOnboardingComplete(getState())) await waitForFeatureFlags()
  if (authTokenStore.session !== session) return
  const folder = takeFolder() // it may have arrived in the meantime
  if (folder) openDraftProject({ trigger: 'drag_drop', filePaths: [folder] })
  else if (!selectIsOnboardingComplete(getState()) && isFeatureEnabled('longOnboarding')) dispatch(startOnboarding())
  else openDraftProject({ trigger: 'no_existing_projects_at_startup', creatingFirstProject: true })
}

/**
 * Opens the project from before an update. If that takes too long, it goes home, and the images are ignored when they
 * arrive.
 */
async function restorePreUpdateProject(id: string): Promise<void> {
  const trigger = 'post_update_restore'
  tabManager.open({ entityType: 'project', entityId: id }, { trigger })
  const late = new Promise<'late'>(done => setTimeout(done, RESTORE_WITHIN_MS, 'late'))
  const isLate = (await Promise.race([showProject(id), late])) === 'late'
  if (isLate && tabManager.getActiveTab()?.entityId === id) tabManager.blur({ trigger })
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

/** Installs or removes the plug-in, depending on a feature flag. If the flags cannot be loaded, nothing changes. */
async function syncLightroomClassicPlugin(): Promise<void> {
  if (!(await waitForFeatureFlags())) return
  const { error } = await request(
    isFeatureEnabled('shipViaPlugin') ? 'installLightroomClassicPlugin' : 'uninstallLightroomClassicPlugin',
    {},
  )
  if (error) log.warn('The plug-in of the editing program could not be brought up to date', error)
}
