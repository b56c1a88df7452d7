import { analyticsWorkflow } from '../analytics/workflows/reporting.ts'
import { activeImageFacesWorkflow } from '../assessments/faces.ts'
import { selectShootHighlightsFeatureOn } from '../assessments/select/highlights.ts'
import { highlightsWorkflow } from '../assessments/workflows/highlights.ts'
import { highlightsInvalidationWorkflow } from '../assessments/workflows/highlightsInvalidation.ts'
import { capabilitiesWorkflow } from '../clients/capabilities/workflows.ts'
import { networkStatus } from '../clients/cloud/networkStatus.ts'
import { request } from '../clients/engine/request.ts'
import { allFeatureToggles, payloadOf, subscribeToFlags } from '../clients/flags/flags.ts'
import { featureFlagsWorkflow } from '../clients/flags/workflows.ts'
import { authWorkflow } from '../clients/signIn/workflows.ts'
import { requestLogout } from '../core/actions.ts'
import { analytics } from '../core/analytics.ts'
import { appHistory } from '../core/appHistory.ts'
import { listen, reportWorkflowError } from '../core/listeners.ts'
import { observe, until } from '../core/observe.ts'
import { removeObsoleteKeys } from '../core/persistence/storage.ts'
import { routes } from '../core/routes.ts'
import type { RootState } from '../core/store.ts'
import { flagsChanged, selectRoute } from '../core/surroundings.ts'
import { type SortHint, sortHintWorkflow } from '../filters/sortHint.ts'
import { peopleWorkflow, rankingWorkflow } from '../filters/workflows.ts'
import { promptsWorkflow } from '../guidance/workflows.ts'
import { viewMemoryWorkflow } from '../home/workflows/viewMemory.ts'
import { projectsWorkflow } from '../home/workflows.ts'
import { unsavedEdits } from '../images/unsaved.ts'
import { sizePicturesToMachine } from '../pictures/machine.ts'
import { selectThemePreference } from '../preferences/select.ts'
import { DARK_SCHEME, systemThemeChanged } from '../preferences/state.ts'
import { settingsSyncWorkflow } from '../preferences/workflows/settingsSync.ts'
import { cloudTimingWorkflow } from '../projects/workflows/cloudTiming.ts'
import { progressWorkflow } from '../projects/workflows/progress.ts'
import { stylesWorkflow } from '../styles/workflows/profiles.ts'
import { withTransitionsDisabled } from '../ui/withTransitionsDisabled.ts'
import { showImage } from '../viewer/moves.ts'
import { type ActiveAsset, activeAssetWorkflow } from '../viewer/workflows/activeAsset.ts'
import { drawingWorkflow } from '../viewer/workflows/drawing.ts'
import { imageUpdates, imageUpdatesWorkflow } from '../viewer/workflows/engineFindings.ts'
import { firstPhotographWorkflow } from '../viewer/workflows/firstPhotograph.ts'
import { followZoomWorkflow } from '../viewer/workflows/followZoom.ts'
import { findingsWhileViewedWorkflow, imageViewedWorkflow } from '../viewer/workflows/imageViewed.ts'
import { keepShownWorkflow } from '../viewer/workflows/keepShown.ts'
import { metadataReadAheadWorkflow } from '../viewer/workflows/metadataReadAhead.ts'
import { preEditRenderToastWorkflow } from '../viewer/workflows/preEditRenderToast.ts'
import { viewerPromptsWorkflow } from '../viewer/workflows/prompts.ts'
import { refusalsWorkflow } from '../viewer/workflows/refusals.ts'
import { undoWriteBackWorkflow } from '../viewer/workflows/undo.ts'
import { viewedImagesWorkflow } from '../viewer/workflows/viewedImages.ts'
import { zoomKeysWorkflow } from '../viewer/workflows/zoomKeys.ts'
import { selectNearbyImages } from '../viewer/zoomView.ts'
import { persistor } from './persistence/appPersistor.ts'
import { openingWorkflow } from './start/opening.ts'
import { placeWorkflow } from './start/place.ts'
import { settled } from './start/settled.ts'
import { startupWorkflow } from './start/startup.ts'
import { appStore } from './store.ts'
import { driveReportWorkflow } from './workflows/driveReport.ts'
import { engineStreamWorkflow } from './workflows/engineStream.ts'
import { keyboardPreferencesWorkflow } from './workflows/keyboardPreferences.ts'
import { routingWorkflow } from './workflows/routing.ts'

type Workflow = (store: typeof appStore) => unknown

/** Side by side, in this order, on restored state, for as long as the page lives. */
const rootWorkflow: readonly Workflow[] = [
  store => analyticsWorkflow(store, until(store, isFirstScreenThere).then(settled)),
  storeBeforeLeaving,
  routingWorkflow,
  followSystemTheme,
  keepTheme,
  mirrorFlags,
  tellNetworkStatus,
  featureFlagsWorkflow,
  imageUpdatesWorkflow,
  store => rankingWorkflow(store, imageUpdates),
  peopleWorkflow,
  store => keepShownWorkflow(store, (image, selection) => showImage(image, 'adhoc', 'adhoc', selection)),
  store => firstPhotographWorkflow(store, image => showImage(image, 'adhoc')),
  imageViewedWorkflow,
  findingsWhileViewedWorkflow,
  drawingWorkflow,
  preEditRenderToastWorkflow,
  () => settled().then(sizePicturesToMachine),
  () => undoWriteBackWorkflow((projectId, edits) => unsavedEdits.save(projectId, edits)),
  refusalsWorkflow,
  () => activeAssetWorkflow(reportActiveAsset),
  store => sortHintWorkflow(store, hintSortOrder),
  metadataReadAheadWorkflow,
  viewedImagesWorkflow,
  driveReportWorkflow,
  store => activeImageFacesWorkflow(store, selectNearbyImages),
  followZoomWorkflow,
  zoomKeysWorkflow,
  viewerPromptsWorkflow,
  cloudTimingWorkflow,
  progressWorkflow,
  viewMemoryWorkflow,
  () => highlightsInvalidationWorkflow(selectShootHighlightsFeatureOn),
  highlightsWorkflow,
  promptsWorkflow,
  settingsSyncWorkflow,
  keyboardPreferencesWorkflow,
  () => removeObsoleteKeys(),
  capabilitiesWorkflow,
  engineStreamWorkflow,
  projectsWorkflow,
  stylesWorkflow,
  store => authWorkflow(store, appHistory.replace),
  openingWorkflow,
  placeWorkflow,
  startupWorkflow,
]

analytics.getState = () => appStore.getState()

const isFirstScreenThere = (state: RootState) => !['/', routes.startup].includes(selectRoute(state)) || undefined

let started = false
/** Runs each workflow; one that fails does not hold up the others. */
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

/** The next start begins in the chosen colours, whatever those of the system are. */
function keepTheme(store: typeof appStore): void {
  const keep = (theme: ReturnType<typeof selectThemePreference>) => {
    document.documentElement.dataset.ground = theme
    localStorage.setItem('theme-chosen', theme)
    tessaryApi.messages.send('theme-chosen', theme)
  }
  keep(selectThemePreference(store.getState()))
  observe(store, selectThemePreference, keep)
}

/** Selectors depend on the flags, which lie outside the store. */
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

/** The main process looks for no updates without a network. */
function tellNetworkStatus(): void {
  const tell = () => tessaryApi.messages.send('update-online-status', !networkStatus.isOffline)
  networkStatus.subscribe(tell)
  tell()
}

/** Only a hint, as is the next: the answers matter to nobody. */
const hintSortOrder = ({ projectId, sort }: SortHint) =>
  request('listAssets', { params: { project: projectId }, query: { sort } })

function reportActiveAsset({ projectId, assetId, windowAssetIds, seq }: ActiveAsset): void {
  const attributes = { asset_id: assetId, window: windowAssetIds, seq }
  void request('setActiveAsset', {
    params: { project: projectId },
    body: { data: { id: projectId, type: 'project', attributes } },
  })
}
