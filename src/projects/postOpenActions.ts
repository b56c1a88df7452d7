type Run = (argument: unknown, project: { projectId: string }) => void

const runs: Partial<Record<string, Run>> = {}
const waiting = new Map<string, Map<string, unknown>>()

/** Adds actions that can run once a project is shown. */
export const providePostOpenActions = (given: Partial<Record<string, Run>>): unknown => Object.assign(runs, given)

/** Actions that run after a project is opened. */
export const postOpenActions = {
  /** Adds an action. It replaces an earlier one with the same name. */
  add(projectId: string, _moment: 'onAfterOpen', name: string, argument?: unknown): void {
    const actions = waiting.get(projectId) ?? new Map()
    waiting.set(projectId, actions.set(name, argument))
  },
  /** Runs the project's actions in the order in which they were added. */
  flush(projectId: string, _moment: 'onAfterOpen'): void {
    const actions = waiting.get(projectId) ?? []
    waiting.delete(projectId)
    for (const [name, argument] of actions) runs[name]?.(argument, { projectId })
  },
}
