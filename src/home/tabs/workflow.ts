import { bootstrapCompleted, closeProject } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore } from '../../core/store.ts'
import { selectProjectsMap } from '../../projects/select.ts'
import { provideTabTypes, tabManager } from '../../projects/tabManager.ts'
import { projectTabTypes } from './handlers.ts'

/** Tabs of shoots work from now on. When the open one is deleted, its tab does not stay before the photographer. */
export function projectTabsWorkflow(store: AppStore): void {
  provideTabTypes(projectTabTypes)
  listen({ actionCreator: bootstrapCompleted, effect: () => tabManager.syncEntityExistence('project') }) // of an earlier run
  observe(store, selectProjectsMap, projects => {
    const { entityType, entityId = '' } = tabManager.getActiveTab() ?? {}
    if (entityType !== 'project' || projects[entityId]) return
    store.dispatch(closeProject({ id: entityId, isTabGone: true }))
    tabManager.blur({ trigger: 'project_gone' })
  })
}
