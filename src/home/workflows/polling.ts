/*
 * Asks for the project list four seconds after each round and passes it to the store only if it
 * differs from what is held. The loop is a forked task of the listener, which stays alive until
 * sign-out.
 */
import { request } from '../../clients/engine/request.ts'
import { bootstrapCompleted, requestLogout } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'
import { normalizeProject } from '../../projects/model/normalize.ts'
import type { Project } from '../../projects/model/project.ts'
import { selectProjectsMap } from '../../projects/select.ts'
import { projectsFetched } from '../../projects/state.ts'

const POLL_MS = 4000

/** Regularly checks for changes that no event reports, from the first screen until the user signs out. */
export function projectPollingWorkflow(): void {
  listen({
    actionCreator: bootstrapCompleted,
    async effect(_, { cancelActiveListeners, condition, dispatch, fork, getState }) {
      // Without this, a second bootstrapCompleted would leave two loops running side by side.
      cancelActiveListeners()
      const polling = fork(async ({ delay }) => {
        for (;;) {
          await delay(POLL_MS)
          const held = selectProjectsMap(getState())
          const { data } = await request('getProjects', {})
          const projects = data?.data.map(normalizeProject)
          // ignores the answer if an event has changed the projects in the meantime
          if (projects && isNews(projects, held) && selectProjectsMap(getState()) === held)
            dispatch(projectsFetched({ projects }))
        }
      })
      // Keeps the effect pending, because Redux Toolkit cancels forked tasks once their listener's
      // effect has finished.
      await condition(requestLogout.match)
      polling.cancel()
    },
  })
}

/**
 * If one project was exchanged for another, the counts match, but the new id has no held record,
 * so its defined fields differ.
 */
function isNews(listed: readonly Project[], held: Record<string, Project>): boolean {
  if (listed.length !== Object.keys(held).length) return true
  return listed.some(project => {
    const known = held[project.id]
    return (['available', 'status', 'assetCount'] as const).some(field => known?.[field] !== project[field])
  })
}
