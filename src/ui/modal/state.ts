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
  /** One that must be answered waits behind another. */
  behind?: ModalRequest
}

/** They go only by their own buttons. */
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
/** Tells dialogs apart, also of one type. Faces instead of whole photographs are still the same survey, zoomed as before. */
export const dialogOf = (request?: ModalRequest) => (request?.type === 'survey-mode' ? request.type : request)
/** One photograph fills the window: nothing else can be seen. */
export const selectIsZenModeOpen = (state: WithModal) => selectActiveModal(state)?.type === 'zen-mode'
/** A few photographs are compared. */
export const selectIsSurveyModeOpen = (state: WithModal) => selectActiveModal(state)?.type === 'survey-mode'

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
