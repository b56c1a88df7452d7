import { combineReducers, configureStore } from '@reduxjs/toolkit'
import { preferences, systemTheme } from '../commands/state.ts'
import { crop } from '../panels/cropState.ts'
import { cloudTiming, importScreen } from '../projects/processingState.ts'
import { projects } from '../projects/state.ts'
import { preEdit, profiles } from '../styles/state.ts'
import { listeners } from './listeners.ts'
import { conditionalModals, modal, prompts, scanModels, ship, shootHighlights, tabBar, thirdParty } from './state.ts'
import { surroundings } from './surroundings.ts'

export const rootReducer = combineReducers({
  cloudTiming: cloudTiming.reducer,
  conditionalModals: conditionalModals.reducer,
  crop: crop.reducer,
  importScreen: importScreen.reducer,
  modals: modal.reducer,
  preEdit: preEdit.reducer,
  preferences: preferences.reducer,
  profiles: profiles.reducer,
  projects: projects.reducer,
  prompts: prompts.reducer,
  scanModels: scanModels.reducer,
  ship: ship.reducer,
  shootHighlights: shootHighlights.reducer,
  surroundings: surroundings.reducer,
  systemTheme: systemTheme.reducer,
  tabBar: tabBar.reducer,
  thirdParty: thirdParty.reducer,
})

export type RootState = ReturnType<typeof rootReducer>
export type AppStore = ReturnType<typeof configureAppStore>
export type AppDispatch = AppStore['dispatch']

export function configureAppStore() {
  return configureStore({
    reducer: rootReducer,
    devTools: false,
    middleware: defaults =>
      // Both checks walk the whole state: too slow for thousands of images.
      defaults({ immutableCheck: false, serializableCheck: false }).prepend(listeners.middleware),
  })
}

/** The one store of the window. */
export const appStore = configureAppStore()
