import { useCallback } from 'react'
import { useDispatch } from 'react-redux'
import type { ModalRequest } from './requests.ts'
import { hideModal, showModal } from './state.ts'

/** Opens a dialog in place of the one that is open. Outside of views: `appStore.dispatch(showModal(request))`. */
export function useShowModal() {
  const dispatch = useDispatch()
  return useCallback((request: ModalRequest) => void dispatch(showModal(request)), [dispatch])
}

export function useHideModal() {
  const dispatch = useDispatch()
  return useCallback(() => {
    document.dispatchEvent(new Event('modal-closing'))
    dispatch(hideModal())
  }, [dispatch])
}
