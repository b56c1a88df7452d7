import { persistedFlag } from '../core/persistedValue.ts'
import { appStore } from '../core/store.ts'
import { deleteProjects } from '../projects/state.ts'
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
