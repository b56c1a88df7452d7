import { useCallback } from 'react'
import { useDispatch } from 'react-redux'
import { hideModal, showModal } from '../../core/state.ts'
import type { ModalRequest } from './requests.ts'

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
