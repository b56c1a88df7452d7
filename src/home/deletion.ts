import { request } from '../clients/engine/request.ts'
import type { RequestError } from '../clients/engine/result.ts'
import { projectsDeleted } from '../core/actions.ts'
import { persistedFlag } from '../core/persistedValue.ts'
import { appStore } from '../core/store.ts'
import { asProjectError, readProjects } from '../projects/requests.ts'
import { deleteProjects, projectsDeletionFailed } from '../projects/state.ts'
import { showModal } from '../ui/modal/state.ts'

/** Projects are deleted without a question. */
export const suppressDeleteModal = persistedFlag('suppress-delete-modal')

/** Deletes them, after a question unless the photographer wants none. */
export function requestDeletion(projects: readonly { id: string; name: string }[]): void {
  appStore.dispatch(
    suppressDeleteModal.get()
      ? deleteProjects({ ids: projects.map(({ id }) => id), notify: true })
      : showModal({ type: 'delete-projects-confirmation', projects }),
  )
}

/** Resolves when the engine has deleted them. Gives what went wrong, if anything: then those after it stay. */
export async function deleteProjectsNow(ids: readonly string[], notify = false): Promise<RequestError | undefined> {
  for (const project of ids) {
    const { error } = await request('deleteProject', { params: { project } })
    if (!error || error.status === 404) continue
    appStore.dispatch(projectsDeletionFailed({ error: asProjectError('DELETION_FAILED', error) }))
    void readProjects() // those before it are gone
    return error
  }
  appStore.dispatch(projectsDeleted({ ids, notify }))
}
