/*
 * Closes the zen-mode dialog if it is open, opens it if there is an active image, and otherwise
 * shows a toast, so closing never depends on an image.
 */
import { appStore } from '../core/store.ts'
import { selectActiveImageIndex } from '../filters/select.ts'
import { hideModal, selectIsZenModeOpen, showModal } from '../ui/modal/state.ts'
import { toast } from '../ui/toasts/toast.ts'

export function toggleZenMode(): void {
  const state = appStore.getState()
  if (selectIsZenModeOpen(state)) appStore.dispatch(hideModal())
  else if (selectActiveImageIndex(state) !== null) appStore.dispatch(showModal({ type: 'zen-mode' }))
  else toast.info({ messageId: 'toast.fullscreen.noImages' })
}
