import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { ChangeNameModal } from '../../ui/modal/ChangeNameModal.tsx'
import { useHideModal } from '../../ui/modal/useModal.ts'
import { renameProject } from '../workflows.ts'

export function RenameProjectModal({ project }: { project: { id: string; name: string } }) {
  const hideModal = useHideModal()
  return (
    <ChangeNameModal
      heading={<Message id="projects.changeProjectNameModal.heading" />}
      initialName={project.name}
      isSaving={useSelector((state: RootState) => state.projects.isFetching)}
      onSubmit={async name => {
        if (await renameProject(project.id, name)) hideModal()
      }}
      onCancel={hideModal}
    />
  )
}
