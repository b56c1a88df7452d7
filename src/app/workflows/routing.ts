import { appHistory } from '../../core/appHistory.ts'
import { isFinal } from '../../core/routes.ts'
import type { AppStore } from '../../core/store.ts'
import { routeChanged } from '../../core/surroundings.ts'
import { hideModal, isClosableModal, selectActiveModal } from '../../ui/modal/state.ts'

/** The store knows where the window is. */
export function routingWorkflow({ dispatch, getState }: AppStore): void {
  const mirror = () => {
    const location = appHistory.getSnapshot()
    dispatch(routeChanged(location.pathname))
    const modal = selectActiveModal(getState())
    // one photograph that fills the window would hide that nothing works any more
    if (modal && isClosableModal(modal) && isFinal(location)) dispatch(hideModal())
  }
  appHistory.subscribe(mirror)
  mirror()
}
