/*
 * Remembers a single project id for the shoot type prompt, or null when none is pending. There is
 * no queue: showing the prompt for another project replaces the first id, and dismissing clears
 * whichever is set. The `RootState` declaration must match `initialState`.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit'
import type { RootState } from '../core/store.ts'

declare module '../core/store.ts' {
  interface RootState {
    prompts: { pendingShootTypePromptProjectId: string | null }
  }
}

export const prompts = createSlice({
  name: 'prompts',
  initialState: { pendingShootTypePromptProjectId: null as string | null },
  reducers: {
    showShootTypePrompt(state, { payload }: PayloadAction<string>) {
      state.pendingShootTypePromptProjectId = payload
    },
    dismissShootTypePrompt(state) {
      state.pendingShootTypePromptProjectId = null
    },
  },
})
export const { showShootTypePrompt, dismissShootTypePrompt } = prompts.actions

/** Returns the project whose type of shoot the photographer should confirm. */
export const selectPendingShootTypePromptProjectId = ({ prompts }: Pick<RootState, 'prompts'>) =>
  prompts.pendingShootTypePromptProjectId
