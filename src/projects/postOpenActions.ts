type Run = (argument: unknown, project: { projectId: string }) => void

const runs: Partial<Record<string, Run>> = {}
const waiting = new Map<string, Map<string, unknown>>()

/** What a room can do once a project is shown. */
export const providePostOpenActions = (given: Partial<Record<string, Run>>): unknown => Object.assign(runs, given)

/** For whoever opens a project in order to do something with it. */
export const postOpenActions = {
  /** The same action once more takes the place of the former. */
  add(projectId: string, _moment: 'onAfterOpen', name: string, argument?: unknown): void {
    const actions = waiting.get(projectId) ?? new Map()
    waiting.set(projectId, actions.set(name, argument))
  },
  /** In the order in which they were added. */
  flush(projectId: string, _moment: 'onAfterOpen'): void {
    const actions = waiting.get(projectId) ?? []
    waiting.delete(projectId)
    for (const [name, argument] of actions) runs[name]?.(argument, { projectId })
  },
}
