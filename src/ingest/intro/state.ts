import { createSlice, type PayloadAction } from '@reduxjs/toolkit'

declare module '../../core/store.ts' {
  interface RootState {
    ingestIntro: IngestIntroState
  }
}

/** The introduction to card ingest: still to be shown, highlighting its help button, or finished. */
export type IngestIntroState = 'pending' | 'active' | 'inactive'
export const ingestIntro = createSlice({
  name: 'ingestIntro',
  initialState: 'inactive' as IngestIntroState,
  reducers: { ingestIntroChanged: (_, { payload }: PayloadAction<IngestIntroState>) => payload },
})
export const { ingestIntroChanged } = ingestIntro.actions
export const selectIngestIntro = (state: { ingestIntro: IngestIntroState }) => state.ingestIntro
