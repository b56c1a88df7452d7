/*
 * Connects the general deletion dialog to the projects in the store. Confirming dispatches
 * deleteProjects with just the ids, and the isDeleting flag in the store, not local state, tells
 * the dialog that work is under way. Hiding the modal is wired to cancelling alone, so confirming
 * doesn't close it from here.
 */
import { useDispatch, useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { deleteProjects } from '../../projects/state.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { DeletionModal } from '../../ui/modal/DeletionModal.tsx'
import { useHideModal } from '../../ui/modal/useModal.ts'
import { suppressDeleteModal } from '../deletion.ts'

/** Asks before it deletes projects, and stays open until they are deleted. */
export function DeleteProjectsModal({ projects }: { projects: readonly { id: string }[] }) {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  // Shared by the title and the description, so both texts agree on the number: three projects
  // give a count of 3, from which a message can pick its singular or plural form.
  const values = { count: projects.length }
  return (
    <DeletionModal
      testId="delete-project-modal"
      title={t({ id: 'projects.home.deleteConfirmation.title', values })}
      texts={{
        suppress: t('projects.home.deleteConfirmation.suppressCheckbox'),
        cancel: t('projects.home.deleteConfirmation.cancelButton'),
        delete: t('projects.home.deleteConfirmation.deleteButton'),
      }}
      suppression={suppressDeleteModal}
      deleteTestId="delete-project"
      isDeleting={useSelector((state: RootState) => state.projects.isDeleting)}
      onConfirm={() => dispatch(deleteProjects({ ids: projects.map(({ id }) => id), notify: true }))}
      onCancel={useHideModal()}
    >
      <p>{t({ id: 'projects.home.deleteConfirmation.description', values })}</p>
      <p className="mt-3">{t('projects.home.deleteConfirmation.ratings')}</p>
    </DeletionModal>
  )
}
