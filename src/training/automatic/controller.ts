import { useSyncExternalStore } from 'react'
import { sendSilentSupportPack } from '../../analytics/supportPack.ts'
import { getFlagPayload, isFeatureEnabled } from '../../clients/flags/flags.ts'
import { catalogDiscoverySchema, checkPayload } from '../../clients/flags/payloads.ts'
import { ExternalStore } from '../../core/externalStore.ts'
import { log } from '../../core/log.ts'
import { appStore } from '../../core/store.ts'
import { tabManager } from '../../projects/tabManager.ts'
import { profilesActions } from '../../styles/profilesState.ts'
import { selectActiveModal } from '../../ui/modal/state.ts'
import { catalogListStore } from '../catalogs/catalogList.ts'
import { catalogDiscoveryManager } from '../catalogs/discovery.ts'
import { driveCatalogScanningManager } from '../catalogs/driveScans.ts'
import { catalogIndexingManager } from '../catalogs/indexing.ts'
import { mountedDrivesStore } from '../catalogs/mountedDrives.ts'
import { type PresetType, trackTraining } from '../events.ts'
import { type ApcProgressStep, remainingTimeOf } from '../model/progress.ts'
import { allPresetTypes } from '../model/sufficiency.ts'
import { styleClusteringClient } from './clustering.ts'
import { minimumImages } from './minimums.ts'
import { profilesObserver } from './observer.ts'
import { BatchedCatalogIndexingOrchestrator } from './orchestrator.ts'
import { apcProgressTracker } from './progress.ts'
import { type ApcStatus, apcStatusStore } from './status.ts'

export const AUTOMATIC_BUILDER_TAB = {
  type: 'entity',
  entityType: 'automaticProfileBuilder',
  entityId: 'automatic-profile-builder-tab',
} as const

/** Runs the automatic creation of styles from the photographer's edits, without asking any questions. */
class ApcController extends ExternalStore<ApcSnapshot> {
  private miniApcPillOpen = false
  private styleCreationId: string | undefined
  private hasTimedOutOnInsufficientImages = false
  private hasToldOffline = false
  private presetTypes: readonly PresetType[] | undefined
  private orchestrator: BatchedCatalogIndexingOrchestrator | null = null

  constructor() {
    super()
    styleClusteringClient.addClusteringErrorCallback(error => this.handleClusteringError(error))
    styleClusteringClient.addClusteringSuccessCallback(this.handleClusteringSuccess)
    profilesObserver.subscribe(this.onProfilesObserverUpdate)
    apcProgressTracker.subscribe(this.notifySubscribers)
    apcStatusStore.subscribe(this.notifySubscribers)
    apcStatusStore.setInsufficientImagesTimeoutCallback(this.handleInsufficientImagesTimeout)
  }

  getSnapshot = (): ApcSnapshot => {
    const { currentStatus, hasBeenFiveMinutesSinceProgress } = apcStatusStore.getSnapshot()
    const { currentProgressStep, progressPercentage } = apcProgressTracker.getSnapshot()
    const created = profilesObserver.getCreatedProfiles()
    const waiting = created.find(profile => profile.missingFolder)
    return this.stabiliseSnapshot({
      currentStatus,
      currentProgressStep,
      progressPercentage,
      hasBeenFiveMinutesSinceProgress,
      styleCreationId: this.styleCreationId,
      miniApcPillOpen: this.miniApcPillOpen,
      hasTimedOutOnInsufficientImages: this.hasTimedOutOnInsufficientImages,
      canQuitApplicationSafely: currentStatus !== 'progress' || currentProgressStep === 'training' || !!waiting,
      presetTypes: this.presetTypes,
      orchestratorStatus: this.orchestrator?.getStatus(),
      missingFolder: waiting?.missingFolder,
      remainingTime: created.length ? remainingTimeOf(created) : 'calculating',
    })
  }

  startApc = ({ openPill = false, presetTypes = allPresetTypes }: StartOptions = {}): void => {
    if (apcStatusStore.getSnapshot().currentStatus === 'progress') return
    this.reset({ initialStatus: 'progress' })
    this.presetTypes = presetTypes
    mountedDrivesStore.startDiscovery()
    if (isFeatureEnabled('batchedCatalogIndexing')) this.indexInBatches(presetTypes)
    catalogDiscoveryManager.startDiscovery()
    apcProgressTracker.moveThroughProgressSteps([], [], this.styleCreationId)
    if (openPill) this.miniApcPillOpen = true
    this.notifySubscribers()
  }

  reset = ({ initialStatus = 'idle' }: { initialStatus?: ApcStatus } = {}): void => {
    this.styleCreationId = crypto.randomUUID()
    this.hasToldOffline = false
    this.hasTimedOutOnInsufficientImages = false
    this.presetTypes = undefined
    styleClusteringClient.reset()
    if (this.orchestrator) {
      this.orchestrator.dispose()
      this.orchestrator = null
      catalogDiscoveryManager.setSkipAutoIndexing(false)
    }
    apcProgressTracker.reset()
    apcStatusStore.setStatus(initialStatus)
    this.notifySubscribers()
  }

  setMiniApcPillOpen = (isOpen: boolean): void => {
    if (isOpen === this.miniApcPillOpen) return
    this.miniApcPillOpen = isOpen
    this.notifySubscribers()
  }

  handleInsufficientImages = (found: {
    totalAvailableImages: number
    bwImages: number
    numCatalogsIndexed: number
    numCatalogsWithErrors: number
  }): void => {
    if (apcStatusStore.getSnapshot().currentStatus === 'errorInsufficientImages') return
    apcStatusStore.setStatus('errorInsufficientImages')
    apcProgressTracker.setCurrentProgressStep(null)
    const minimum = minimumImages()
    trackTraining('asc_insufficient_images', {
      style_creation_id: this.styleCreationId,
      total_available_images: found.totalAvailableImages,
      color_images: found.totalAvailableImages,
      bw_images: found.bwImages,
      preset_types: this.presetTypes ?? allPresetTypes,
      min_required_color: minimum.colour,
      min_required_bw: minimum.bw,
      num_catalogs_indexed: found.numCatalogsIndexed,
      num_catalogs_with_errors: found.numCatalogsWithErrors,
    })
  }

  handleOfflineError = (): void => {
    if (this.hasToldOffline) return
    this.hasToldOffline = true
    trackTraining('asc_offline_error', { style_creation_id: this.styleCreationId })
    sendSilentSupportPack()
  }

  handleClusteringError = (error_message: string | null = null): void => {
    if (apcStatusStore.getSnapshot().currentStatus === 'errorCouldNotCreatePresets') return
    apcStatusStore.setStatus('errorCouldNotCreatePresets')
    apcProgressTracker.setCurrentProgressStep(null)
    trackTraining('asc_could_not_create_presets', { style_creation_id: this.styleCreationId, error_message })
    sendSilentSupportPack()
  }

  private handleInsufficientImagesTimeout = (): void => {
    const { presetTypes } = this
    this.reset()
    this.presetTypes = presetTypes // the screen still shows how many of these were found
    this.miniApcPillOpen = false
    this.hasTimedOutOnInsufficientImages = true
    this.notifySubscribers()
    tabManager.open({ ...AUTOMATIC_BUILDER_TAB, activate: !isAtWork() }, { trigger: 'apc_insufficient_images_timeout' })
    trackTraining('asc_insufficient_images_timeout', { style_creation_id: this.styleCreationId })
  }

  private handleClusteringSuccess = (profileIds: readonly string[]): void => {
    const profileCreationId = this.styleCreationId ?? ''
    appStore.dispatch(profilesActions.addPromptToUsePresets(profileIds))
    appStore.dispatch(profilesActions.profilesCreated(profileIds.map(profileId => ({ profileId, profileCreationId }))))
    apcStatusStore.setStatus('progress') // a second attempt may have followed a failure
    void profilesObserver.refreshProfiles()
  }

  private onProfilesObserverUpdate = (): void => {
    if (apcStatusStore.getSnapshot().currentStatus !== 'progress') return
    const created = profilesObserver.getCreatedProfiles()
    if (!created.length) {
      const { currentProgressStep: step } = apcProgressTracker.getSnapshot()
      if (step && step !== 'analyzing') this.reset() // the photographer has deleted the new styles
      return
    }
    const good = created.filter(({ status }) => status !== 'failed')
    if (!good.length) return void this.handleClusteringError('All styles failed')
    const style_ids = created.map(({ id }) => id)
    if (good.every(({ status, modelIsDownloaded }) => modelIsDownloaded && status === 'complete')) {
      trackTraining('asc_all_styles_trained', { style_creation_id: this.styleCreationId, style_ids })
      this.miniApcPillOpen = false // its menu would cover the new previews
      this.reset()
      if (isAtWork()) return // a notice and the pill announce the styles instead
      const [best] = good.toSorted((a, b) => (b.clusterScore ?? 0) - (a.clusterScore ?? 0))
      const route = `/profiles-previews?${new URLSearchParams({ selectedProfileId: best!.id })}`
      const trigger = 'automatic_profile_complete'
      tabManager.open({ entityType: 'page', entityId: 'preview-profiles', route }, { trigger })
      return
    }
    apcProgressTracker.moveThroughProgressSteps(good, style_ids, this.styleCreationId)
    apcProgressTracker.recalculateProgressPercentage(good)
  }

  /** Reads the most recent catalogs first, and no more of them than are needed. */
  private indexInBatches(presetTypes: readonly PresetType[]): void {
    const config = checkPayload(catalogDiscoverySchema, getFlagPayload('batchedCatalogIndexing'))
    log.info(`Batched Catalog Indexing enabled with config: ${JSON.stringify(config)}`)
    catalogDiscoveryManager.setSkipAutoIndexing(true)
    this.orchestrator = new BatchedCatalogIndexingOrchestrator({
      ...config,
      catalogDiscoveryManager,
      driveCatalogScanningManager,
      catalogIndexingManager,
      catalogList: catalogListStore,
      presetTypes,
      minimums: minimumImages,
      changed: () => {
        // Everything found so far has been read. From now on, catalogs on new drives are read at once.
        if (this.orchestrator?.getStatus() === 'insufficient') catalogDiscoveryManager.setSkipAutoIndexing(false)
        this.notifySubscribers()
      },
    })
    this.orchestrator.start()
  }
}
/** Whether the photographer is busy with a dialog or another tab. New styles must not take them away from it. */
function isAtWork(): boolean {
  const state = appStore.getState()
  const tab = tabManager.getActiveTab()
  return !!selectActiveModal(state) || (!!tab && tab.entityType !== AUTOMATIC_BUILDER_TAB.entityType)
}

interface StartOptions {
  /** Opens the pill in the title bar, which shows the progress. */
  openPill?: boolean
  presetTypes?: readonly PresetType[]
}
export interface ApcSnapshot {
  currentStatus: ApcStatus
  currentProgressStep: ApcProgressStep | null
  progressPercentage: number
  hasBeenFiveMinutesSinceProgress: boolean
  /** The id of the run, for statistics. */
  styleCreationId: string | undefined
  miniApcPillOpen: boolean
  hasTimedOutOnInsufficientImages: boolean
  /** Whether quitting loses nothing, because the engine continues alone or no run is in progress. */
  canQuitApplicationSafely: boolean
  presetTypes: readonly PresetType[] | undefined
  /** Undefined when catalogs are not read in batches. */
  orchestratorStatus: ReturnType<BatchedCatalogIndexingOrchestrator['getStatus']> | undefined
  /** A folder that cannot be reached and that the run waits for. */
  missingFolder: string | undefined
  /** The remaining time, as texts show it. */
  remainingTime: string
}
export const apcController = new ApcController()

const { startApc, reset, setMiniApcPillOpen, handleOfflineError, handleClusteringError } = apcController
const operations = { startApc, reset, setMiniApcPillOpen, handleOfflineError, handleClusteringError }
const { setStatus } = apcStatusStore

/** Returns the state of the automatic run and its operations. */
export const useApc = () => ({
  ...useSyncExternalStore(apcController.subscribe, apcController.getSnapshot),
  ...operations,
  setStatus,
})
