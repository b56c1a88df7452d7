/*
 * Connects the general name dialog to one project in the store. Submitting dispatches an update
 * with the name as its only attribute, and the store's isFetching flag marks the dialog as saving.
 * Submitting doesn't hide the modal from here; only cancelling does.
 */
import { useDispatch, useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { updateProject } from '../../projects/state.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { ChangeNameModal } from '../../ui/modal/ChangeNameModal.tsx'
import { useHideModal } from '../../ui/modal/useModal.ts'

export function RenameProjectModal({ project }: { project: { id: string; name: string } }) {
  const dispatch = useDispatch()
  const hideModal = useHideModal()
  return (
    <ChangeNameModal
      heading={<Message id="projects.changeProjectNameModal.heading" />}
      initialName={project.name}
      isSaving={useSelector((state: RootState) => state.projects.isFetching)}
      onSubmit={name => void dispatch(updateProject({ id: project.id, attributes: { name } }))}
      onCancel={hideModal}
    />
  )
}
