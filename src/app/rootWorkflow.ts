import { analyticsWorkflow } from '../analytics/workflows/reporting.ts'
import { capabilitiesWorkflow } from '../clients/capabilities/workflows.ts'
import { networkStatus } from '../clients/cloud/networkStatus.ts'
import { allFeatureToggles, payloadOf, subscribeToFlags } from '../clients/flags/flags.ts'
import { featureFlagsWorkflow } from '../clients/flags/workflows.ts'
import { authWorkflow } from '../clients/signIn/workflows.ts'
import { requestLogout } from '../core/actions.ts'
import { analytics } from '../core/analytics.ts'
import { appHistory } from '../core/appHistory.ts'
import { listen, reportWorkflowError, type Workflow } from '../core/listeners.ts'
import { observe, until } from '../core/observe.ts'
import { removeObsoleteKeys } from '../core/persistence/storage.ts'
import { routes } from '../core/routes.ts'
import type { RootState } from '../core/store.ts'
import { flagsChanged, selectRoute } from '../core/surroundings.ts'
import { sizePicturesToMachine } from '../pictures/machine.ts'
import { selectThemePreference } from '../preferences/select.ts'
import { DARK_SCHEME, systemThemeChanged } from '../preferences/state.ts'
import { settingsSyncWorkflow } from '../preferences/workflows/settingsSync.ts'
import { startCatalogDiscoveryUnlessOff } from '../training/workflows.ts'
import { withTransitionsDisabled } from '../ui/withTransitionsDisabled.ts'
import { persistor } from './persistence/appPersistor.ts'
import { roomSettings, roomWorkflows } from './rooms.ts'
import { openingWorkflow } from './start/opening.ts'
import { rememberOpenProject } from './start/projectAfterCrash.ts'
import { settled } from './start/settled.ts'
import { startupWorkflow } from './start/startup.ts'
import { appStore } from './store.ts'
import { driveReportWorkflow } from './workflows/driveReport.ts'
import { engineStreamWorkflow } from './workflows/engineStream.ts'
import { keepAwakeWorkflow } from './workflows/keepAwake.ts'
import { keyboardPreferencesWorkflow } from './workflows/keyboardPreferences.ts'
import { routingWorkflow } from './workflows/routing.ts'

/** All workflows. They start in this order once the state is restored, and run in parallel. */
const rootWorkflow: readonly Workflow[] = [
  store => analyticsWorkflow(store, until(store, isFirstScreenThere).then(settled)),
  storeBeforeLeaving,
  routingWorkflow,
  followSystemTheme,
  keepTheme,
  mirrorFlags,
  sendNetworkStatus,
  featureFlagsWorkflow,
  () => settled().then(sizePicturesToMachine),
  async () => {
    await settled()
    ;(await import('./debug/tools.ts')).installDebugTools()
  },
  store => until(store, isFirstScreenThere).then(settled).then(startCatalogDiscoveryUnlessOff),
  ...roomWorkflows,
  driveReportWorkflow,
  keepAwakeWorkflow,
  store => settingsSyncWorkflow(store, roomSettings),
  keyboardPreferencesWorkflow,
  () => removeObsoleteKeys(),
  capabilitiesWorkflow,
  engineStreamWorkflow,
  store => authWorkflow(store, appHistory.replace),
  openingWorkflow,
  rememberOpenProject,
  startupWorkflow,
]

analytics.getState = () => appStore.getState()

const isFirstScreenThere = (state: RootState) => !['/', routes.startup].includes(selectRoute(state)) || undefined

let started = false
/** Starts all workflows. If one fails, the others still run. */
export function startRootWorkflowOnce(): void {
  if (started) return
  started = true
  for (const workflow of rootWorkflow) Promise.try(workflow, appStore).catch(reportWorkflowError)
}

function storeBeforeLeaving(): void {
  listen({ actionCreator: requestLogout, effect: () => persistor.flush() })
  addEventListener('pagehide', () => void persistor.flush())
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'hidden') void persistor.flush()
  })
}

function followSystemTheme({ dispatch }: typeof appStore): void {
  matchMedia(DARK_SCHEME).addEventListener('change', ({ matches }) => {
    withTransitionsDisabled(() => dispatch(systemThemeChanged(matches ? 'dark' : 'light')))
  })
}

/** Saves the chosen theme, so that the next start uses its colours immediately, whatever the system's theme is. */
function keepTheme(store: typeof appStore): void {
  const keep = (theme: ReturnType<typeof selectThemePreference>) => {
    document.documentElement.dataset.ground = theme
    localStorage.setItem('theme-chosen', theme)
    tessaryApi.messages.send('theme-chosen', theme)
  }
  keep(selectThemePreference(store.getState()))
  observe(store, selectThemePreference, keep)
}

/** Copies the feature flags to the store, because selectors depend on them. */
function mirrorFlags({ dispatch }: typeof appStore): void {
  const mirror = () => {
    const flags = allFeatureToggles().map(toggle => [
      toggle.name,
      { enabled: toggle.enabled, payload: payloadOf(toggle) },
    ])
    dispatch(flagsChanged(Object.fromEntries(flags)))
  }
  subscribeToFlags(mirror)
  mirror()
}

/** Tells the main process whether there is a network. Without one, it does not look for updates. */
function sendNetworkStatus(): void {
  const tell = () => tessaryApi.messages.send('update-online-status', !networkStatus.isOffline)
  networkStatus.subscribe(tell)
  tell()
}
