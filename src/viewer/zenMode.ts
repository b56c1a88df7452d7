import { appStore, type RootState } from '../core/store.ts'
import { selectActiveImageIndex } from '../filters/select.ts'
import { hideModal, selectActiveModal, showModal } from '../ui/modal/state.ts'
import { toast } from '../ui/toasts/toast.ts'

export const selectIsZenModeOpen = (state: RootState) => selectActiveModal(state)?.type === 'zen-mode'

export function toggleZenMode(): void {
  const state = appStore.getState()
  if (selectIsZenModeOpen(state)) appStore.dispatch(hideModal())
  else if (selectActiveImageIndex(state) !== null) appStore.dispatch(showModal({ type: 'zen-mode' }))
  else toast.info({ messageId: 'toast.fullscreen.noImages' })
}
