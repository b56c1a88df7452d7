import { createSlice, type PayloadAction } from '@reduxjs/toolkit'

/**
 * Values from outside the store that the displayed images depend on. They are mirrored here so that selectors and
 * listeners notice a change. Selectors read the route and the flags only from here.
 */
export interface Surroundings {
  /** Path of the route, without its query. */
  route: string
  flags: Readonly<Record<string, Flag>>
}
export interface Flag {
  enabled: boolean
  /** The payload of the flag's variant, as parsed JSON. */
  payload?: unknown
}

const initialState: Surroundings = { route: '/startup', flags: {} }

export const surroundings = createSlice({
  name: 'surroundings',
  initialState,
  reducers: {
    routeChanged(state, { payload }: PayloadAction<string>) {
      state.route = payload
    },
    flagsChanged(state, { payload }: PayloadAction<Surroundings['flags']>) {
      state.flags = payload
    },
  },
})
export const { routeChanged, flagsChanged } = surroundings.actions

type WithSurroundings = { surroundings: Surroundings }
export const selectRoute = (state: WithSurroundings) => state.surroundings.route
export const selectFlag = (state: WithSurroundings, name: string): Flag | undefined => state.surroundings.flags[name]
export const selectIsFlagEnabled = (state: WithSurroundings, name: string) => !!selectFlag(state, name)?.enabled
