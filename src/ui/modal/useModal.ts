import { createContext, useCallback, useContext } from 'react'
import { useDispatch, useStore } from 'react-redux'
import type { ModalRequest } from './requests.ts'
import { dialogOf, hideModal, type Modals, selectActiveModal, showModal } from './state.ts'

/**
 * Returns a function that opens a dialog in place of the current one. Outside of views, use
 * `appStore.dispatch(showModal(request))`.
 */
export function useShowModal() {
  const dispatch = useDispatch()
  return useCallback((request: ModalRequest) => void dispatch(showModal(request)), [dispatch])
}

/** The dialog that contains the calling view. */
export const OwnModalContext = createContext<ReturnType<typeof dialogOf>>(undefined)

/**
 * Returns a function that closes the dialog around the calling view. Work begun in a dialog may end when another one is
 * open: that one stays open.
 */
export function useHideModal() {
  const { dispatch, getState } = useStore<{ modals: Modals }>()
  const own = useContext(OwnModalContext)
  return useCallback(() => {
    if (own && dialogOf(selectActiveModal(getState())) !== own) return
    document.dispatchEvent(new Event('modal-closing'))
    dispatch(hideModal())
  }, [own, dispatch, getState])
}
