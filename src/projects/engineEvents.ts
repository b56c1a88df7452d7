/*
 * Turns engine events into page state: a status change is dispatched with its error titles, and
 * newly read metadata leads to a refetch of images.
 */
import type { EngineEventHandlers } from '../clients/engine/events.ts'
import { appStore } from '../core/store.ts'
import { projectUpdatedFromEngine } from './state.ts'
import { fetchImages, toProject } from './workflows.ts'

/** What the engine reports about projects. */
export const projectEvents: EngineEventHandlers = {
  project_status_changed({ data, meta }) {
    const errors = meta?.errors?.map(({ title }) => title)
    if (errors?.length) tessaryApi.log.warn('Project status changed with errors', { projectId: data.id, errors })
    appStore.dispatch(projectUpdatedFromEngine({ project: toProject(data), errors }))
  },
  project_metadata_read({ data }) {
    // Events about a project other than the one in the images state are ignored.
    if (data.id === appStore.getState().images.projectId) void fetchImages(data.id)
  },
}
