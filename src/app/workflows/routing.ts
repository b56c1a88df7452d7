import { appHistory } from '../../core/appHistory.ts'
import type { AppStore } from '../../core/store.ts'
import { routeChanged } from '../../core/surroundings.ts'

/** The store knows where the window is. */
export function routingWorkflow({ dispatch }: AppStore): void {
  const mirror = () => dispatch(routeChanged(appHistory.getSnapshot().pathname))
  appHistory.subscribe(mirror)
  mirror()
}
