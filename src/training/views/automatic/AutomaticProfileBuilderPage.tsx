/*
 * Chooses the screen for the state of the automatic run and connects its buttons to the
 * controller. `Screen` reads the connection and the controller's status and mounts one of five
 * components, each of which fetches its own data through hooks. They share a set of topics through
 * a context, so a screen that comes back is not reported again. `createManually` ends the run and
 * moves the photographer to the ordinary builder, from the error screen as well as from the
 * progress screen.
 */
import { createContext, useContext, useState, useSyncExternalStore } from 'react'
import { contactSupport } from '../../../analytics/supportPack.ts'
import { useIsOffline } from '../../../clients/cloud/useIsOffline.ts'
import { appStore } from '../../../core/store.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import { selectCachedProfiles, styleQueries } from '../../../styles/profiles.ts'
import { useRunOnce } from '../../../ui/useRunOnce.ts'
import { useStyleClustering } from '../../automatic/clustering.ts'
import { apcController, useApc } from '../../automatic/controller.ts'
import { minimumImages } from '../../automatic/minimums.ts'
import { profilesObserver } from '../../automatic/observer.ts'
import { useCatalogList } from '../../catalogs/catalogList.ts'
import { countForTypes } from '../../model/sufficiency.ts'
import { openNewStyle } from '../../tabs.ts'
import { trackTrainingView } from '../events.ts'
import { StyleBuilderOfflinePage } from '../StyleBuilderOfflinePage.tsx'
import { ConnectDrivesScreen, CouldNotCreatePresetsScreen, InsufficientImagesScreen } from '../screens.tsx'
import { ApcProgressScreen } from './ApcProgressScreen.tsx'

/** Shows the progress of automatic preset creation, and what the photographer can do when it fails. */
export function AutomaticProfileBuilderPage() {
  // Kept in state so that the same set lasts as long as the page, and a page opened anew starts
  // with an empty one. It is changed in place, which is fine because nothing drawn depends on it.
  const [trackedTopics] = useState(() => new Set<string>())
  return (
    <TrackedTopics value={trackedTopics}>
      <Screen />
    </TrackedTopics>
  )
}

/** Screens come and go while the page stays open. Each is reported to the statistics only once. */
const TrackedTopics = createContext(new Set<string>())
/**
 * The type admits only known topics that start with `asc_tab_` and end with `_shown`, and ties
 * `data` to the chosen topic.
 */
function useTrackShown<Topic extends Parameters<typeof trackTrainingView>[0] & `asc_tab_${string}_shown`>(
  topic: Topic,
  data: Parameters<typeof trackTrainingView<Topic>>[1],
): void {
  const trackedTopics = useContext(TrackedTopics)
  useRunOnce(() => {
    // `useRunOnce` starts afresh when a screen is mounted again, and the set covers that case:
    // going from progress to offline and back reports the progress screen once.
    if (trackedTopics.has(topic)) return
    trackedTopics.add(topic)
    trackTrainingView(topic, data)
  })
}

function Screen() {
  const isOffline = useIsOffline()
  const { currentStatus, hasTimedOutOnInsufficientImages } = useApc()
  // The order of these checks matters. Being offline hides any other state, and a status that none
  // of the checks catches counts as in progress.
  if (isOffline) return <Offline />
  // The timeout leads here too, even while the status still says something else.
  if (currentStatus === 'errorInsufficientImages' || hasTimedOutOnInsufficientImages) return <Insufficient />
  if (currentStatus === 'idle') return <ConnectDrives />
  if (currentStatus === 'errorCouldNotCreatePresets') return <CouldNotCreate />
  return <InProgress />
}

function Offline() {
  const { handleOfflineError } = useApc()
  // Tells the controller about the lost connection each time this screen is mounted.
  useRunOnce(handleOfflineError)
  return <StyleBuilderOfflinePage />
}

function Insufficient() {
  const { presetTypes, startApc, styleCreationId: style_creation_id } = useApc()
  const { totalAvailable, totalAvailableBw } = useCatalogList().catalogList
  // Set only when a single kind was asked for. For ['bw'] the minimum for 'bw' is shown, while for
  // both kinds or none the one for 'colour' applies.
  const only = presetTypes?.length === 1 ? presetTypes[0] : undefined
  // The events carry the total of all available images, whereas the screen shows the count for the
  // chosen kinds.
  const data = { style_creation_id, total_available_images: totalAvailable }
  useTrackShown('asc_tab_insufficient_images_shown', data)
  return (
    <InsufficientImagesScreen
      numImagesDetected={countForTypes(presetTypes, totalAvailable, totalAvailableBw)}
      numMinImages={minimumImages()[only ?? 'colour']}
      onTryAgain={() => {
        startApc()
        trackTrainingView('asc_tab_insufficient_images_try_again_clicked', data)
      }}
      onContactSupport={() => {
        contactSupport()
        trackTrainingView('asc_tab_insufficient_images_contact_support_clicked', data)
      }}
    />
  )
}

function ConnectDrives() {
  const { startApc, styleCreationId: style_creation_id } = useApc()
  useTrackShown('asc_tab_connect_drives_shown', { style_creation_id })
  return (
    <ConnectDrivesScreen
      goForward={() => {
        trackTrainingView('asc_tab_connect_drives_next_pressed', { style_creation_id })
        startApc()
      }}
    />
  )
}

function CouldNotCreate() {
  const { startApc, presetTypes, styleCreationId: style_creation_id } = useApc()
  useTrackShown('asc_tab_could_not_create_presets_shown', { style_creation_id })
  return (
    <CouldNotCreatePresetsScreen
      onTryAgain={() => startApc({ presetTypes })}
      onSkip={() => {
        // `createManually` runs up to its first wait before this call returns, so its own event is
        // sent ahead of the one below.
        void createManually()
        trackTrainingView('asc_tab_error_create_profile_manually_clicked', { style_creation_id })
      }}
      onContactSupport={() => {
        contactSupport()
        trackTrainingView('asc_tab_error_contact_support_clicked', { style_creation_id })
      }}
    />
  )
}

/** Opens the builder and removes unfinished presets of the run. Those in open tabs were started by the photographer. */
async function createManually(): Promise<void> {
  // Read from the controller directly, as hooks are not available here, and before `reset` is
  // called further down.
  trackTrainingView('asc_tab_create_profile_manually_clicked', {
    style_creation_id: apcController.getSnapshot().styleCreationId,
  })
  // Remembered now, because `openNewStyle` below opens another tab and the active one may then no
  // longer be this page.
  const tab = tabManager.getActiveTab()
  const state = appStore.getState()
  const shown = new Set(
    state.tabBar.tabs.flatMap(({ entityType, entityId }) => (entityType === 'profile' ? entityId : [])),
  )
  // With incomplete presets 1 and 2 and a tab open for 2, only 1 is deleted.
  const begun = selectCachedProfiles(state).filter(({ id, status }) => status === 'incomplete' && !shown.has(id))
  // Awaited, so the unfinished presets have been dealt with before the controller is reset and the
  // builder opens. Without any there is no request.
  if (begun.length) await appStore.dispatch(styleQueries.endpoints.deleteProfiles.initiate(begun.map(({ id }) => id)))
  apcController.reset()
  openNewStyle({ trigger: 'entity_list_click', skipInsufficientImagesCheck: true })
  // Closed last, when the tab of the new preset is already there to take over.
  if (tab) tabManager.close(tab, { trigger: 'create_profile_manually' })
}

function InProgress() {
  const { currentProgressStep, progressPercentage, presetTypes, missingFolder, styleCreationId } = useApc()
  const { profileIds } = useStyleClustering()
  // The observer lives outside React, and this hook renders the screen again whenever its snapshot
  // changes.
  const observed = useSyncExternalStore(profilesObserver.subscribe, profilesObserver.getSnapshot)
  const { catalogs } = useCatalogList().catalogList
  useTrackShown('asc_tab_progress_screen_shown', { style_creation_id: styleCreationId })
  // The observer may know other profiles as well, so only those that belong to the current
  // clustering count towards the progress.
  return (
    <ApcProgressScreen
      progressStep={currentProgressStep}
      progressPercentage={progressPercentage}
      createdProfiles={observed.filter(({ id }) => profileIds.includes(id))}
      {...{ catalogs, presetTypes, missingFolder }}
      onCreateManually={createManually}
    />
  )
}
