import { createSlice, type PayloadAction } from '@reduxjs/toolkit'
import type { ModalRequest, ModalType } from './requests.ts'

declare module '../../core/store.ts' {
  interface RootState {
    modals: Modals
    conditionalModals: { shownModals: ShownModal[] }
  }
}

export interface Modals {
  activeModal?: ModalRequest
  /** A dialog that must be answered, waiting behind another one. */
  behind?: ModalRequest
}

/** Dialogs that close only with their own buttons. */
const unclosable: readonly ModalType[] = ['update-ready']
export const isClosableModal = ({ type }: ModalRequest) => !unclosable.includes(type)

export const modal = createSlice({
  name: 'modal',
  initialState: {} as Modals,
  reducers: {
    showModal({ activeModal, behind }, { payload }: PayloadAction<ModalRequest>): Modals {
      if (!isClosableModal(payload)) return { activeModal: payload }
      return { activeModal: payload, behind: activeModal && !isClosableModal(activeModal) ? activeModal : behind }
    },
    hideModal: ({ behind }): Modals => (behind ? { activeModal: behind } : {}),
  },
})
export const { showModal, hideModal } = modal.actions

type WithModal = { modals: { activeModal?: ModalRequest } }
export const selectActiveModal = ({ modals }: WithModal) => modals.activeModal
/**
 * Returns an identity by which dialogs differ, even two of the same type. Comparing faces instead of whole photographs
 * is still the same survey and keeps its zoom.
 */
export const dialogOf = (request?: ModalRequest) => (request?.type === 'survey-mode' ? request.type : request)
/** Whether one photograph fills the whole window. */
export const selectIsZenModeOpen = (state: WithModal) => selectActiveModal(state)?.type === 'zen-mode'
/** Whether a few photographs are being compared. */
export const selectIsSurveyModeOpen = (state: WithModal) => selectActiveModal(state)?.type === 'survey-mode'

interface ShownModal {
  type: string
  [property: string]: unknown
}

/** Notes which dialogs have been shown, for those that are shown only once. */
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
