import { appStore, stateRestored } from '../store.ts'
import { createPersistor } from './persistor.ts'

/**
 * Saves the store between sessions. Wait for `persistor.restored` before the first render, and for `persistor.flush()`
 * before the window closes.
 */
export const persistor = createPersistor(appStore, slices => appStore.dispatch(stateRestored(slices)))
