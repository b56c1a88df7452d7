import { capabilityChanged } from '../../clients/capabilities/state.ts'
import { cloudApi } from '../../clients/cloud/api.ts'
import { networkStatus } from '../../clients/cloud/networkStatus.ts'
import { engineEventBus } from '../../clients/engine/events.ts'
import { quorrinApi } from '../../clients/engine/queries.ts'
import { request } from '../../clients/engine/request.ts'
import { authTokenStore } from '../../clients/signIn/tokens.ts'
import { debugTools } from '../../core/actionLog.ts'
import { appHistory } from '../../core/appHistory.ts'
import { debugSwitches } from '../../core/debugSwitches.ts'
import { isInHouseBuild } from '../../core/platform.ts'
import { appStore } from '../../core/store.ts'
import { resetImagesRatedWithKeys } from '../../images/images.ts'
import { resetAllImagesViewed } from '../../projects/state.ts'
import { tabManager } from '../../projects/tabManager.ts'
import { profilesActions } from '../../styles/profilesState.ts'
import { AUTOMATIC_BUILDER_TAB } from '../../training/automatic/controller.ts'
import { type ApcStatus, apcStatusStore } from '../../training/automatic/status.ts'
import { dialogTools } from './dialogs.ts'
import { flagTools } from './flags.ts'
import { guidanceTools } from './guidance.ts'
import { rankTools } from './ranks.ts'

const apcStatuses: readonly ApcStatus[] = ['idle', 'progress', 'errorInsufficientImages', 'errorCouldNotCreatePresets']

const tools = {
  history: appHistory,
  makeError: () => appHistory.replace('/debug/generate-error'),
  makePromiseError: () => appHistory.replace('/debug/generate-promise-error'),
  quorrinQueries: quorrinApi,
  cloudApi,
  /** Calls an operation of the engine by its name: `dt.request('getProjects', {})`. */
  request,
  ssePipe: engineEventBus,
  tokenManager: authTokenStore,
  tabs: tabManager,
  offlineStatusManager: networkStatus,

  toggleReduxLogging() {
    debugTools.logActions = !debugTools.logActions
    return debugTools.logActions
  },
  analyticsLoggingToggle() {
    const isOn = !debugSwitches.logEvents.get()
    debugSwitches.logEvents.set(isOn)
    console.log('analytics logging', isOn ? 'ON' : 'OFF')
  },

  getUserId: () => authTokenStore.getUserId(),
  /** Returns a number from 0 to 99, which is the same for a user on every machine. */
  getUserIdAsInt() {
    const id = authTokenStore.getUserId()?.replaceAll('-', '')
    return id && /^[0-9a-f]+$/i.test(id) ? Number(BigInt(`0x${id}`) % 100n) : null
  },

  showCapabilities() {
    const { capabilities, projects } = appStore.getState()
    const scanned = Object.entries(projects.projectsUI).flatMap(([id, ui]) =>
      ui.capabilitiesAvailableAtScanTime ? [[id, ui.capabilitiesAvailableAtScanTime] as const] : [],
    )
    return { live: capabilities.live, byProject: Object.fromEntries(scanned) }
  },
  shootHighlightsCapabilityToggle() {
    const name = 'shoot_highlights'
    if (!isInHouseBuild()) {
      console.warn('dt.shootHighlightsCapabilityToggle: non-production builds only; nothing changed.')
      return appStore.getState().capabilities.live[name]
    }
    appStore.dispatch(capabilityChanged({ name, available: !appStore.getState().capabilities.live[name] }))
    const isOn = appStore.getState().capabilities.live[name]
    console.log('shoot_highlights capability:', isOn)
    return isOn
  },

  resetProjectImagesViewed: () => appStore.dispatch(resetAllImagesViewed()),
  resetImagesRatedWithKeysCount: () => appStore.dispatch(resetImagesRatedWithKeys()),

  /** Limits training to a part of the catalogs. `false` removes the limit. */
  limitEditCatalogs: (...part: [start?: number, end?: number] | [false]) =>
    debugSwitches.editCatalogSlice.set(part[0] === false ? null : (part as [number?, number?])),
  setApcStatus(status: ApcStatus) {
    if (apcStatuses.includes(status)) apcStatusStore.setStatus(status)
    else console.error(`Invalid APC status: ${status}. Valid statuses are: ${apcStatuses.join(', ')}`)
  },
  resetStyleBuilderOnboardingVideoSeen: () =>
    appStore.dispatch(profilesActions.setHasSeenCreateProfileOnboardingVideo(false)),
  openConnectDrivesPrompt() {
    apcStatusStore.setStatus('idle')
    return tabManager.open(AUTOMATIC_BUILDER_TAB, { trigger: 'entity_list_click' })
  },

  ...flagTools,
  ...guidanceTools,
  ...dialogTools,
  ...rankTools,
}

/** Installs `dt` in the console of the developer tools. Rooms add their own tools. */
export function installDebugTools(): void {
  Object.assign(debugTools, tools, {
    help: () => console.log(`dt can do this:\n${Object.keys(debugTools).sort().join('\n')}`),
  })
}
