/*
 * Opens the auto-rate dialog by dispatching `showModal` to the app store.
 */
import { appStore } from '../../core/store.ts'
import { showModal } from '../../ui/modal/state.ts'

export const verdictCommands = {
  AUTO_RATE_VIA_FIRST_PASS: () => void appStore.dispatch(showModal({ type: 'auto-rate' })),
}
