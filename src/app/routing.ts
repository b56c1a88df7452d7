import { authTokenStore } from '../clients/signIn/tokens.ts'
import { closeProject, projectActivated } from '../core/actions.ts'
import { appHistory } from '../core/appHistory.ts'
import { listen } from '../core/listeners.ts'
import { routes } from '../core/routes.ts'
import type { AppStore } from '../core/store.ts'
import { routeChanged } from '../core/surroundings.ts'

/** The store knows where the window is, and the open project is what it shows. */
export function routingWorkflow({ dispatch }: AppStore): void {
  const mirror = () => dispatch(routeChanged(appHistory.getSnapshot().pathname))
  appHistory.subscribe(mirror)
  mirror()
  /** A folder that opens late must not lead past the sign-in. */
  const show = (route: string) => () => {
    if (authTokenStore.getToken()) appHistory.replace(route)
  }
  listen({ actionCreator: projectActivated, effect: show(routes.projectOpenLoupeView) })
  listen({ actionCreator: closeProject, effect: show(routes.projectsHome) })
}
