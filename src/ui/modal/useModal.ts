import { createContext, useCallback, useContext } from 'react'
import { useDispatch, useStore } from 'react-redux'
import type { ModalRequest } from './requests.ts'
import { dialogOf, hideModal, type Modals, selectActiveModal, showModal } from './state.ts'

/** Opens a dialog in place of the one that is open. Outside of views: `appStore.dispatch(showModal(request))`. */
export function useShowModal() {
  const dispatch = useDispatch()
  return useCallback((request: ModalRequest) => void dispatch(showModal(request)), [dispatch])
}

/** The dialog that a view stands in. */
export const OwnModalContext = createContext<ReturnType<typeof dialogOf>>(undefined)

/** What a dialog has begun may take until another one is open: that one stays. */
export function useHideModal() {
  const { dispatch, getState } = useStore<{ modals: Modals }>()
  const own = useContext(OwnModalContext)
  return useCallback(() => {
    if (own && dialogOf(selectActiveModal(getState())) !== own) return
    document.dispatchEvent(new Event('modal-closing'))
    dispatch(hideModal())
  }, [own, dispatch, getState])
}
