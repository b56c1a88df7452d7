import { useSyncExternalStore } from 'react'
import { track } from '../analytics/events/track.ts'
import { apcButtonLocationsSchema } from '../clients/flags/payloads.ts'
import { useFlagVariantValue } from '../clients/flags/useFlags.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { appStore } from '../core/store.ts'
import { selectIsFlagEnabled } from '../core/surroundings.ts'
import { tabManager } from '../projects/tabManager.ts'
import { hideModal, showModal } from '../ui/modal/state.ts'
import type { PresetType } from './model/profile.ts'

/** The ways to train a preset. Like commands, they are offered only after they have been provided. */
interface TrainingWays {
  /** Creates presets automatically, in the background. */
  apc: {
    subscribe(listener: () => void): () => void
    getSnapshot(): { currentStatus: string; styleCreationId?: string | null }
    startApc(options: { openPill: boolean; presetTypes: PresetType[] }): unknown
    setMiniApcPillOpen(open: boolean): void
  }
  /** Searches for catalogs while the photographer is still naming the preset. */
  startDiscovery(): void
  /** Returns the number of images found so far that a preset could learn from. */
  countAvailableImages(): number | undefined
}

let ways: TrainingWays | undefined

/** Call it once, before the first view is drawn. */
export function provideTraining(given: TrainingWays): void {
  ways = given
}
/** Returns undefined when views must not offer any training. */
export const useTraining = (): TrainingWays | undefined => ways

/** Returns "progress" while presets are being made automatically. */
export const getApcStatus = (): string | undefined => ways?.apc.getSnapshot().currentStatus
export const useApcStatus = () => useSyncExternalStore(ways?.apc.subscribe ?? subscribeToNothing, getApcStatus)
const subscribeToNothing = () => () => {}

interface StyleCreationRequest {
  /** The place in the interface where it was requested. */
  trigger: string
  /** Whether the photographer wants to choose the images. */
  forceManual?: boolean
}

/** Starts every new preset, either automatically or in the builder. */
export function startStyleCreation({ trigger, forceManual = false }: StyleCreationRequest): void {
  if (!ways) return
  const state = appStore.getState()
  if (forceManual || !selectIsFlagEnabled(state, 'automaticStyleCreation')) {
    openBuilder(ways, trigger)
    return
  }
  const hasBw = selectIsFlagEnabled(state, 'bwPresetTraining')
  const mayHaveSome = state.profiles.hasEverCreatedPersonalProfile !== 'no'
  if (mayHaveSome && hasBw && ways.apc.getSnapshot().currentStatus === 'idle')
    appStore.dispatch(
      showModal({
        type: 'preset-type-selection',
        availableTypes: { colour: true, bw: true },
        onSelect(type) {
          appStore.dispatch(hideModal())
          startAutomatically(trigger, type === 'both' ? ['colour', 'bw'] : [type])
        },
      }),
    )
  else startAutomatically(trigger, hasBw ? ['colour', 'bw'] : ['colour'])
}

/** Never starts a second run, but shows the running one. */
function startAutomatically(trigger: string, presetTypes: PresetType[]): void {
  const { apc } = ways!
  const isRunning = apc.getSnapshot().currentStatus === 'progress'
  if (isRunning) apc.setMiniApcPillOpen(true)
  else apc.startApc({ openPill: true, presetTypes })
  track(isRunning ? 'apc_start_clicked_while_apc_in_progress' : 'apc_started_from_ui', circumstances(trigger))
}

function openBuilder({ startDiscovery }: TrainingWays, trigger: string): void {
  startDiscovery()
  tabManager.open(
    { type: 'draft', entityType: 'draft-profile', entityId: 'new-profile-tab', route: '/profiles/new/name' },
    { trigger },
  )
  trackAnalyticsEvent({ topic: 'quorrin_manual_profile_creation_started', data: { ...circumstances(trigger) } })
}

function circumstances(trigger: string) {
  const { currentStatus, styleCreationId } = ways!.apc.getSnapshot()
  return {
    trigger,
    asc_status: currentStatus,
    style_creation_id: styleCreationId,
    total_available_images: ways!.countAvailableImages(),
  }
}

/** Returns where to offer choosing the images of a new preset by hand. */
export function useManualTrainingPlaces(): { createProfileBanner: boolean; profilesHome: boolean } {
  const { value } = useFlagVariantValue('manualPresetTraining', apcButtonLocationsSchema)
  return ways ? value.buttonLocations : { createProfileBanner: false, profilesHome: false }
}
