import type { Store, ThunkDispatch, UnknownAction } from '@reduxjs/toolkit'
import type { Surroundings } from './surroundings.ts'

/** All that the store holds. Each room declares its slices here, beside their reducers; `app/store.ts` puts them together. */
export interface RootState {
  surroundings: Surroundings
}
export type AppDispatch = ThunkDispatch<RootState, undefined, UnknownAction>
export type AppStore = Omit<Store<RootState>, 'dispatch'> & { dispatch: AppDispatch }

/** The one store of the window, there as soon as `app/store.ts` has made it. */
export let appStore: AppStore
export function provideStore(store: AppStore): void {
  appStore = store
}
