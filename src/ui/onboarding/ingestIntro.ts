import { createSlice, type PayloadAction } from '@reduxjs/toolkit'
import { useDispatch, useSelector } from 'react-redux'
import castle from '../pictures/castle.svg'
import copySdCard from '../pictures/copy-sd-card.svg'
import imageAssessments from '../pictures/image-assessments.svg'
import ingestModal from '../pictures/ingest-modal.svg'

declare module '../../core/store.ts' {
  interface RootState {
    ingestIntro: IngestIntroState
  }
}

/** The introduction to card ingest: to come, drawing attention to its help, or done with. */
export type IngestIntroState = 'pending' | 'active' | 'inactive'
export const ingestIntro = createSlice({
  name: 'ingestIntro',
  initialState: 'inactive' as IngestIntroState,
  reducers: { ingestIntroChanged: (_, { payload }: PayloadAction<IngestIntroState>) => payload },
})
export const { ingestIntroChanged } = ingestIntro.actions
export const selectIngestIntro = (state: { ingestIntro: IngestIntroState }) => state.ingestIntro

/** Whether the photographer still has to be shown where card ingest is explained. */
export function useIngestIntroState() {
  const dispatch = useDispatch()
  const state = useSelector(selectIngestIntro)
  return [state, (next: IngestIntroState) => void dispatch(ingestIntroChanged(next))] as const
}

/** The welcome dialog's large picture, and one for each of its points. */
export const ingestIntroIllustrations = { large: ingestModal, points: [imageAssessments, copySdCard, castle] } as const
