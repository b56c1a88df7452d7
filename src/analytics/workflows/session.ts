import { windowLeaving } from '../../core/actions.ts'
import { sendBuiltAnalyticsEvent, trackAnalyticsEvent } from '../../core/analytics.ts'
import { listen, reportWorkflowError } from '../../core/listeners.ts'
import { observe } from '../../core/observe.ts'
import { routes } from '../../core/routes.ts'
import type { AppStore } from '../../core/store.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { deepLinkOpenedEvent } from '../events/links.ts'
import { machineSpecifications } from '../machine.ts'

/** Reports the events of a run: its start, changes of the route, links, the window's focus, and its end. */
export function sessionWorkflow(store: AppStore, settled: Promise<void>): void {
  void startSession()
  trackRoutes(store)
  const { messages } = tessaryApi
  messages.on('deep-link-opened', (_, link) => trackAnalyticsEvent(deepLinkOpenedEvent(link)))
  messages.on('window-focused', () => trackAnalyticsEvent({ topic: 'window_focused' }))
  messages.on('window-blurred', () => trackAnalyticsEvent({ topic: 'window_blurred' }))
  listen({ actionCreator: windowLeaving, effect: ({ payload }) => (payload.mayStay ? undefined : endSession()) })
  messages.on('app-restarting', endSession)
  addEventListener('beforeunload', endSession)
  settled
    .then(() => machineSpecifications(store.getState().systemTheme))
    .then(data => trackAnalyticsEvent({ topic: 'machine_specs', data }))
    .catch(reportWorkflowError)
}

/**
 * Reports the start of the session. It asks at once whether this version is new, because the version counts as known as
 * soon as the first screen is shown.
 */
async function startSession(): Promise<void> {
  const { runManager, app } = tessaryApi
  const data: Record<string, boolean> = {}
  try {
    data.first_run_for_version = await runManager.isFirstRunForVersion(app.version!)
    data.first_run = runManager.isFirstRun()
  } catch (error) {
    reportWorkflowError(error) // all other events wait for this one
  }
  await sendBuiltAnalyticsEvent({ topic: 'tessary_app_session_started', data })
}

let hasEnded = false
function endSession(): void {
  if (hasEnded) return
  hasEnded = true
  void sendBuiltAnalyticsEvent({ topic: 'tessary_app_session_ended', optimistic: true })
}

const lists: Partial<Record<string, 'style_list' | 'projects_list'>> = {
  [routes.stylesHome]: 'style_list',
  [routes.projectsHome]: 'projects_list',
}

function trackRoutes(store: AppStore): void {
  let previous: string = routes.startup
  observe(store, selectRoute, route => {
    if (route === previous) return
    trackAnalyticsEvent({ topic: 'route_changed', data: { previous_route: previous } })
    const [left, entered] = [lists[previous], lists[route]]
    if (left) trackAnalyticsEvent({ topic: `${left}_closed` })
    if (entered) trackAnalyticsEvent({ topic: `${entered}_opened` })
    previous = route
  })
}
