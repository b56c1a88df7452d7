import { closeProject, projectActivated, requestLogout } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'

const KEY = 'open-project'
/** A page that crashes sooner after it came back to a project may do so because of it, and does not open it again. */
const PROVEN_MS = 10_000

interface Place {
  id: string
  since: number
  /** The page opened it after a crash. */
  again: boolean
}

let cameBack = false

/** Notes the open project, so that a page that has crashed comes back to it. */
export function placeWorkflow(): void {
  const forget = () => sessionStorage.removeItem(KEY)
  listen({
    actionCreator: projectActivated,
    effect: ({ payload: { id } }) => note({ id, since: Date.now(), again: cameBack }),
  })
  listen({ actionCreator: closeProject, effect: forget })
  listen({ actionCreator: requestLogout, effect: forget })
  addEventListener('pagehide', () => {
    const place = read()
    if (place) note({ ...place, again: false }) // reloaded, not crashed
  })
}

/** The project that the page of before had open. */
export function projectBeforeCrash(now = Date.now()): string | undefined {
  const place = read()
  if (!place || (place.again && now - place.since < PROVEN_MS)) return
  cameBack = true
  return place.id
}

const note = (place: Place) => sessionStorage.setItem(KEY, JSON.stringify(place))
const read = (): Place | null => JSON.parse(sessionStorage.getItem(KEY) ?? 'null')
