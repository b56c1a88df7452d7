import { appHistory } from '../../core/appHistory.ts'
import { isFinal } from '../../core/routes.ts'
import type { AppStore } from '../../core/store.ts'
import { routeChanged } from '../../core/surroundings.ts'
import { hideModal, isClosableModal, selectActiveModal } from '../../ui/modal/state.ts'

/** Copies the current path to the store. */
export function routingWorkflow({ dispatch, getState }: AppStore): void {
  const mirror = () => {
    const location = appHistory.getSnapshot()
    dispatch(routeChanged(location.pathname))
    const modal = selectActiveModal(getState())
    // a photograph that fills the window would hide the final page
    if (modal && isClosableModal(modal) && isFinal(location)) dispatch(hideModal())
  }
  appHistory.subscribe(mirror)
  mirror()
}
