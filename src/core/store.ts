import { combineReducers, configureStore } from '@reduxjs/toolkit'
import { projects } from '../projects/state.ts'
import { listeners } from './listeners.ts'
import { surroundings } from './surroundings.ts'

export const rootReducer = combineReducers({
  projects: projects.reducer,
  surroundings: surroundings.reducer,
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
