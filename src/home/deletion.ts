import { request } from '../clients/engine/request.ts'
import type { RequestError } from '../clients/engine/result.ts'
import { projectsDeleted } from '../core/actions.ts'
import { persistedFlag } from '../core/persistedValue.ts'
import { appStore } from '../core/store.ts'
import { asProjectError, readProjects } from '../projects/requests.ts'
import { deleteProjects, projectsDeletionFailed } from '../projects/state.ts'
import { showModal } from '../ui/modal/state.ts'

/** Whether projects are deleted without confirmation. */
export const suppressDeleteModal = persistedFlag('suppress-delete-modal')

/** Deletes projects, after a confirmation unless the photographer has turned it off. */
export function requestDeletion(projects: readonly { id: string; name: string }[]): void {
  appStore.dispatch(
    suppressDeleteModal.get()
      ? deleteProjects({ ids: projects.map(({ id }) => id), notify: true })
      : showModal({ type: 'delete-projects-confirmation', projects }),
  )
}

/** Deletes projects one by one, and waits for the engine. If one fails, returns the error and keeps the rest. */
export async function deleteProjectsNow(ids: readonly string[], notify = false): Promise<RequestError | undefined> {
  for (const project of ids) {
    const { error } = await request('deleteProject', { params: { project } })
    if (!error || error.status === 404) continue
    appStore.dispatch(projectsDeletionFailed({ error: asProjectError('DELETION_FAILED', error) }))
    void readProjects() // the ones before it are deleted
    return error
  }
  appStore.dispatch(projectsDeleted({ ids, notify }))
}
