import { closeProject, projectActivated, requestLogout } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'

const KEY = 'open-project'
/** If the page crashes again within this time, the project may be the cause, so it is not opened another time. */
const PROVEN_MS = 10_000

interface OpenProjectRecord {
  id: string
  since: number
  /** Whether the page opened the project after a crash. */
  again: boolean
}

let cameBack = false

/** Remembers the open project, so that the page can return to it after a crash. */
export function rememberOpenProject(): void {
  const forget = () => sessionStorage.removeItem(KEY)
  listen({
    actionCreator: projectActivated,
    effect: ({ payload: { id } }) => note({ id, since: Date.now(), again: cameBack }),
  })
  listen({ actionCreator: closeProject, effect: forget })
  listen({ actionCreator: requestLogout, effect: forget })
  addEventListener('pagehide', () => {
    const place = read()
    if (place) note({ ...place, again: false }) // the page is being reloaded, so it has not crashed
  })
}

/** Returns the project that was open when the page crashed or was reloaded. */
export function projectBeforeCrash(now = Date.now()): string | undefined {
  const place = read()
  if (!place || (place.again && now - place.since < PROVEN_MS)) return
  cameBack = true
  return place.id
}

const note = (place: OpenProjectRecord) => sessionStorage.setItem(KEY, JSON.stringify(place))
const read = (): OpenProjectRecord | null => JSON.parse(sessionStorage.getItem(KEY) ?? 'null')
