/*
 * Turns project actions into engine requests and answers their outcome with toasts, closed dialogs
 * and fresh project lists. Updating and deleting take two steps: one action starts the request,
 * and a separate one, `projectUpdated` or `projectsDeleted`, brings the confirmation that closes
 * the dialog and reports success. Failures are handled where the request was made. Besides the
 * listeners, one observer carries the preview preference over to the projects in the store.
 */
import { request } from '../../clients/engine/request.ts'
import { projectsDeleted } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'
import { reportError } from '../../core/log.ts'
import { observe } from '../../core/observe.ts'
import { type AppStore, appStore } from '../../core/store.ts'
import { selectGeneratePreviewsActive } from '../../preferences/select.ts'
import {
  readIncompleteIngestions,
  readProjects,
  startProjectScan,
  updateProjectAttributes,
} from '../../projects/requests.ts'
import { selectProjectPath } from '../../projects/select.ts'
import {
  deleteProjects,
  fetchIncompleteIngestions,
  fetchProjects,
  openProjectFolder,
  projectUpdated,
  setProjectShootType,
  startProjectScanRequest,
  updateProject,
} from '../../projects/state.ts'
import { tabManager } from '../../projects/tabManager.ts'
import type { ModalType } from '../../ui/modal/requests.ts'
import { hideModal, selectActiveModal } from '../../ui/modal/state.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { deleteProjectsNow } from '../deletion.ts'

/** Handles the requests that views send for projects, and reports the result to the photographer. */
export function changingProjectsWorkflow(store: AppStore): void {
  listen({ actionCreator: fetchProjects, effect: () => void readProjects() })
  listen({ actionCreator: fetchIncompleteIngestions, effect: readIncompleteIngestions })
  listen({
    actionCreator: startProjectScanRequest,
    effect: ({ payload: { projectId, isRescan } }) => startProjectScan(projectId, { isRescan }),
  })
  listen({
    actionCreator: openProjectFolder,
    effect: ({ payload: { id } }, { getState }) =>
      tessaryApi.messages.send('open-with-finder', selectProjectPath(getState(), id)),
  })
  listen({
    actionCreator: setProjectShootType,
    // Without a shoot type no request is sent. A failure goes to `reportError` with both values,
    // but the photographer sees no toast.
    async effect({ payload: { projectId, shootType } }) {
      if (!shootType) return
      const data = { id: projectId, type: 'project', attributes: { shoot_type: shootType } } as const
      const { error } = await request('setShootType', { params: { project: projectId }, body: { data } })
      if (error) reportError(error, { projectId, shootType })
    },
  })

  // The preference also applies to existing shoots: small previews are made sharp, or stay as they are.
  observe(store, selectGeneratePreviewsActive, async generate_previews => {
    // Each change of the preference starts its own run over the projects, so runs can overlap. A
    // run stops before its next request once the preference differs from its own value: after off,
    // on, off, the run for on stops, while the runs for off send the same value.
    const isWanted = () => selectGeneratePreviewsActive(store.getState()) === generate_previews
    for (const id of Object.keys(store.getState().projects.projects)) {
      if (!isWanted()) return
      const data = { id, type: 'project', attributes: { generate_previews } } as const
      const { error } = await request('updateProject', { params: { project: id }, body: { data } })
      if (!error || error.status === 404) continue // it was deleted in the meantime
      // Any other failure ends the run, so that one toast appears instead of one for each
      // remaining project.
      return toast.error({ messageId: 'preferences.importPreferences.generatePreviews.failed' })
    }
  })

  listen({
    actionCreator: updateProject,
    async effect({ payload }) {
      const error = await updateProjectAttributes(payload)
      if (error) toast.error({ messageId: 'toast.projects.updateFailed' })
    },
  })
  listen({
    actionCreator: projectUpdated,
    // The dialog closes and the toast appears without waiting until the projects have been read
    // again.
    effect({ payload: { notify } }) {
      void readProjects()
      closeModal('rename-project')
      if (notify) toast.success({ messageId: 'toast.projects.updated' })
    },
  })

  listen({
    actionCreator: deleteProjects,
    async effect({ payload: { ids, notify } }) {
      const error = await deleteProjectsNow(ids, notify)
      // The clean-up of a project whose creation failed passes `notify` as false, so its failure
      // stays silent here.
      if (error && notify) toast.error({ messageId: 'toast.projects.deleteFailed', values: { count: ids.length } })
    },
  })
  listen({
    actionCreator: projectsDeleted,
    // Tabs and dialog are brought up to date even if `notify` is false, because that flag governs
    // only the toast. Three ids give the plural text with a count of 3.
    effect({ payload: { ids, notify } }) {
      tabManager.syncEntityExistence('project')
      tabManager.syncEntityExistence('projectWithIngestions')
      closeModal('delete-projects-confirmation')
      if (!notify) return
      if (ids.length > 1) toast.success({ messageId: 'toast.projects.deletedMany', values: { count: ids.length } })
      else toast.success({ messageId: 'toast.projects.deleted' })
    },
  })
}

/** Closes a dialog, unless another one has been opened since. */
function closeModal(type: ModalType): void {
  if (selectActiveModal(appStore.getState())?.type === type) appStore.dispatch(hideModal())
}
