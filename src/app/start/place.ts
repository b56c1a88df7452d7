import { closeProject, projectActivated, requestLogout } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'

const KEY = 'open-project'
/** A project that is open for less may be what the page crashes at: it is not opened again. */
const PROVEN_MS = 10_000

/** Notes the open project, so that a page that has crashed comes back to it. */
export function placeWorkflow(): void {
  const forget = () => sessionStorage.removeItem(KEY)
  listen({
    actionCreator: projectActivated,
    effect: ({ payload: { id } }) => sessionStorage.setItem(KEY, JSON.stringify({ id, since: Date.now() })),
  })
  listen({ actionCreator: closeProject, effect: forget })
  listen({ actionCreator: requestLogout, effect: forget })
}

/** The project that the page of before had open. */
export function projectBeforeCrash(now = Date.now()): string | undefined {
  const { id, since } = JSON.parse(sessionStorage.getItem(KEY) ?? '{}')
  return now - since > PROVEN_MS ? id : undefined
}
