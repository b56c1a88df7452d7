/*
 * Combines the reducers of all slices into one root reducer and builds the window's store from it.
 * An action passes the listeners, the default middleware, quorrinApi and finally actionLog before
 * it reaches rootReducer. That function treats restoring a session and signing out itself, because
 * both concern many slices at once, and leaves the rest to the combined reducers inside
 * withHistory. Importing this module has effects: it creates appStore and hands it to the core
 * modules.
 */
import { combineReducers, configureStore, createAction, type Reducer, type UnknownAction } from '@reduxjs/toolkit'
import {
  detectedElements,
  firstPassPlusDebugPreferences,
  firstPassPlusSession,
  shootHighlights,
  zudav2OvivDebug,
} from '../assessments/state.ts'
import { scanModels } from '../clients/capabilities/scanModels.ts'
import { capabilities } from '../clients/capabilities/state.ts'
import { quorrinApi } from '../clients/engine/queries.ts'
import { preload } from '../clients/engine/ready.ts'
import { account, auth, user } from '../clients/signIn/state.ts'
import { actionLog, debugTools, lastActions, redactState } from '../core/actionLog.ts'
import { requestLogout } from '../core/actions.ts'
import { listeners } from '../core/listeners.ts'
import { crashReports } from '../core/log.ts'
import { type AppStore, provideStore, type RootState } from '../core/store.ts'
import { surroundings } from '../core/surroundings.ts'
import { historyReducer, withHistory } from '../images/history.ts'
import { imagesReducer } from '../images/images.ts'
import { viewerReducer, zoomReducer } from '../images/viewer.ts'
import { ingestIntro } from '../ingest/intro/state.ts'
import { onboardingChecklist } from '../onboarding/checklist/state.ts'
import { onboarding } from '../onboarding/state.ts'
import { crop } from '../panels/crop/state.ts'
import { defaultPreferences } from '../preferences/model/preferences.ts'
import { preferences, systemTheme } from '../preferences/state.ts'
import { scanCapabilitiesOnly } from '../projects/model/openProjects.ts'
import { projectsInitialState } from '../projects/model/projectsState.ts'
import { cloudTiming, importScreen } from '../projects/processingState.ts'
import { prompts } from '../projects/shootTypePrompt.ts'
import { projects } from '../projects/state.ts'
import { tabBar } from '../projects/tabs.ts'
import { ship, thirdParty } from '../ship/state.ts'
import { profiles } from '../styles/profilesState.ts'
import { preEdit } from '../styles/state.ts'
import { conditionalModals, modal } from '../ui/modal/state.ts'
import { draw } from '../viewer/state.ts'

/** The reducers of all slices that rooms declare. The compiler reports missing ones. */
const reducers: { [Key in keyof RootState]: Reducer<RootState[Key]> } = {
  account: account.reducer,
  auth: auth.reducer,
  capabilities: capabilities.reducer,
  cloudTiming: cloudTiming.reducer,
  conditionalModals: conditionalModals.reducer,
  crop: crop.reducer,
  detectedElements: detectedElements.reducer,
  draw: draw.reducer,
  firstPassPlusDebugPreferences: firstPassPlusDebugPreferences.reducer,
  firstPassPlusSession: firstPassPlusSession.reducer,
  history: historyReducer,
  images: imagesReducer,
  importScreen: importScreen.reducer,
  ingestIntro: ingestIntro.reducer,
  modals: modal.reducer,
  onboarding: onboarding.reducer,
  onboardingChecklist: onboardingChecklist.reducer,
  preEdit: preEdit.reducer,
  preferences: preferences.reducer,
  preload: preload.reducer,
  profiles: profiles.reducer,
  projects: projects.reducer,
  prompts: prompts.reducer,
  quorrinApi: quorrinApi.reducer,
  scanModels: scanModels.reducer,
  ship: ship.reducer,
  shootHighlights: shootHighlights.reducer,
  surroundings: surroundings.reducer,
  systemTheme: systemTheme.reducer,
  tabBar: tabBar.reducer,
  thirdParty: thirdParty.reducer,
  user: user.reducer,
  viewer: viewerReducer,
  zoom: zoomReducer,
  zudav2OvivDebug: zudav2OvivDebug.reducer,
}

/** Replaces whole slices with the ones from the last session. */
export const stateRestored = createAction<Partial<RootState>>('stateRestored')

/**
 * On the first call the state is undefined, so both special cases are skipped and the slices
 * supply their initial values.
 */
export function rootReducer(state: RootState | undefined, action: UnknownAction): RootState {
  // The merge is shallow: a slice in the payload replaces the current one entirely, and a slice
  // that is absent from it stays as it is. The slice reducers and withHistory do not see this
  // action.
  if (state && stateRestored.match(action)) return { ...state, ...action.payload }
  // Signing out only swaps the state that goes in. The action still reaches the slice reducers,
  // which fill in what keepMachineState left out.
  return undoableSlices(state && requestLogout.match(action) ? keepMachineState(state) : state, action)
}
/**
 * rootReducer reads this constant only when it is called. It must still be assigned before
 * appStore is created below, because Redux dispatches a first action while it creates a store.
 */
const undoableSlices = withHistory<RootState>(combineReducers(reducers))

/**
 * Returns the state that is kept after signing out: data about this machine and its engine, which is read only at
 * startup, but which the next user needs too. Shortcuts are kept in a file on this machine.
 */
function keepMachineState(state: RootState): RootState {
  // Slices that are not listed here end up undefined, and combineReducers then gives them their
  // initial state. To keep another slice after signing out, it has to be added here; the cast
  // hides from the compiler that some are absent.
  const { capabilities, preload, projects, surroundings, systemTheme, scanModels, thirdParty } = state
  // Only the list of installed applications survives from this slice. The custom paths belong to
  // the user who signs out and are emptied.
  const { installedPhotoApplicationsAndVersions } = thirdParty
  // Projects and preferences are kept in part: they start from their defaults, and only the scan
  // capabilities, the theme and the shortcuts are carried over.
  return {
    capabilities,
    preload,
    surroundings,
    systemTheme,
    scanModels,
    thirdParty: { customEditingProgramPaths: {}, installedPhotoApplicationsAndVersions },
    projects: { ...projectsInitialState, projectsUI: scanCapabilitiesOnly(projects.projectsUI) },
    preferences: {
      ...defaultPreferences,
      theme: state.preferences.theme ?? defaultPreferences.theme,
      keyboardShortcuts: state.preferences.keyboardShortcuts,
    },
  } as RootState
}

/**
 * Each call returns an independent store, which lets tests start from a fresh state.
 */
export function configureAppStore() {
  return configureStore({
    reducer: rootReducer,
    devTools: false,
    // The order counts: the listeners come before the thunk middleware, and actionLog comes last,
    // so thunks have been unpacked by then and it receives the actions they dispatch.
    middleware: defaults =>
      // These checks go through the whole state, which is too slow with thousands of images.
      defaults({ immutableCheck: false, serializableCheck: false })
        .prepend(listeners.middleware)
        .concat(quorrinApi.middleware, actionLog),
  })
}

/** The only store of the window. */
export const appStore: AppStore = configureAppStore()
provideStore(appStore)
debugTools.store = appStore
// A function, so that the state is read when the context is requested and not at startup. It goes
// through redactState first.
crashReports.context = () => ({ actions: lastActions, state: redactState(appStore.getState()) })
