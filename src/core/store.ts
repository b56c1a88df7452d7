import type { Store, ThunkDispatch, UnknownAction } from '@reduxjs/toolkit'
import type { Surroundings } from './surroundings.ts'

/**
 * The state of the store. Each room declares its slices here, next to their reducers; `app/store.ts` puts them
 * together.
 */
export interface RootState {
  surroundings: Surroundings
}
export type AppDispatch = ThunkDispatch<RootState, undefined, UnknownAction>
export type AppStore = Omit<Store<RootState>, 'dispatch'> & { dispatch: AppDispatch }

/** The window's only store, set as soon as `app/store.ts` has made it. */
export let appStore: AppStore
export function provideStore(store: AppStore): void {
  appStore = store
}
