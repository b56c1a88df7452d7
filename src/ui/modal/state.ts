import { createSlice, type PayloadAction } from '@reduxjs/toolkit'
import type { ModalRequest } from './requests.ts'

declare module '../../core/store.ts' {
  interface RootState {
    modals: { activeModal?: ModalRequest }
    conditionalModals: { shownModals: ShownModal[] }
  }
}

export const modal = createSlice({
  name: 'modal',
  initialState: {} as { activeModal?: ModalRequest },
  reducers: {
    showModal(_, { payload }: PayloadAction<ModalRequest>) {
      return { activeModal: payload }
    },
    hideModal: () => ({}),
  },
})
export const { showModal, hideModal } = modal.actions

type WithModal = { modals: { activeModal?: ModalRequest } }
export const selectActiveModal = ({ modals }: WithModal) => modals.activeModal
/** One photograph fills the window: nothing else can be seen. */
export const selectIsZenModeOpen = (state: WithModal) => selectActiveModal(state)?.type === 'zen-mode'
/** Survey mode compares faces instead of whole images. */
export const selectIsSurveyFacesView = ({ modals: { activeModal } }: WithModal) =>
  activeModal?.type === 'survey-mode' && activeModal.viewType === 'faces'

export interface ShownModal {
  type: string
  [property: string]: unknown
}

/** Dialogs that are shown once. */
export const conditionalModals = createSlice({
  name: 'conditionalModals',
  initialState: { shownModals: [] as ShownModal[] },
  reducers: {
    setShownConditionalModal(state, { payload }: PayloadAction<ShownModal>) {
      state.shownModals = [...state.shownModals.filter(({ type }) => type !== payload.type), payload]
    },
  },
})
export const { setShownConditionalModal } = conditionalModals.actions
