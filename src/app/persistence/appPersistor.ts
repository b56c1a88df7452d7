import { appStore, stateRestored } from '../store.ts'
import { createPersistor } from './persistor.ts'

/** Await `persistor.restored` before the first picture, `persistor.flush()` before the window goes away. */
export const persistor = createPersistor(appStore, slices => appStore.dispatch(stateRestored(slices)))
