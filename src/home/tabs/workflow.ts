import { bootstrapCompleted, closeProject } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore } from '../../core/store.ts'
import { selectProjectsMap } from '../../projects/select.ts'
import { provideTabTypes, tabManager } from '../../projects/tabManager.ts'
import { projectTabTypes } from './handlers.ts'

/** Registers the tabs of shoots, and closes the active tab if its shoot is deleted. */
export function projectTabsWorkflow(store: AppStore): void {
  provideTabTypes(projectTabTypes)
  // shoots deleted since the last start
  listen({ actionCreator: bootstrapCompleted, effect: () => tabManager.syncEntityExistence('project') })
  observe(store, selectProjectsMap, projects => {
    const { entityType, entityId = '' } = tabManager.getActiveTab() ?? {}
    if (entityType !== 'project' || projects[entityId]) return
    store.dispatch(closeProject({ id: entityId, isTabGone: true }))
    tabManager.blur({ trigger: 'project_gone' })
  })
}
