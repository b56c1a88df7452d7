import { createSlice } from '@reduxjs/toolkit'

declare module '../../core/store.ts' {
  interface RootState {
    preload: { quorrinReady: boolean }
  }
}

/** Whether the engine has answered once. It then stays true for the rest of the run. */
export const preload = createSlice({
  name: 'preload',
  initialState: { quorrinReady: false },
  reducers: { markQuorrinReady: () => ({ quorrinReady: true }) },
})
export const { markQuorrinReady } = preload.actions
export const selectQuorrinReady = (state: { preload: { quorrinReady: boolean } }) => state.preload.quorrinReady
