import { useContext, useEffect, useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { deleteProjects } from '../../projects/state.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { Checkbox } from '../../ui/forms/Checkbox.tsx'
import { useEnterKey } from '../../ui/keys/useEnterKey.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { ModalCloseReasonContext } from '../../ui/modal/ModalHost.tsx'
import { ModalShell } from '../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../ui/modal/useModal.ts'
import { suppressDeleteModal } from '../deletion.ts'

/** It closes once they are deleted. */
export function DeleteProjectsModal({ projects }: { projects: readonly { id: string }[] }) {
  const dispatch = useDispatch()
  return (
    <DeleteProjectsDialog
      deleteCount={projects.length}
      isDeleting={useSelector((state: RootState) => state.projects.isDeleting)}
      onConfirm={() => dispatch(deleteProjects({ ids: projects.map(({ id }) => id), notify: true }))}
      onCancel={useHideModal()}
    />
  )
}

interface DeleteProjectsDialogProps {
  deleteCount: number
  isDeleting: boolean
  onConfirm: () => void
  onCancel: () => void
}

function DeleteProjectsDialog({ deleteCount, isDeleting, onConfirm, onCancel }: DeleteProjectsDialogProps) {
  const { t } = useTranslation()
  const [isSuppressed, setSuppressed] = useState(suppressDeleteModal.get())
  const suppress = (value: boolean) => {
    suppressDeleteModal.set(value)
    setSuppressed(value)
  }
  const values = { count: deleteCount }
  const confirm = () => {
    if (!isDeleting) onConfirm()
  }
  useEnterKey(confirm)

  const closeReason = useContext(ModalCloseReasonContext)
  useEffect(() => () => void (closeReason.current && suppressDeleteModal.set(false)), [closeReason]) // as by "Cancel"

  return (
    <ModalShell
      testId="delete-project-modal"
      title={t({ id: 'projects.home.deleteConfirmation.title', values })}
      footerStart={
        <Checkbox isSelected={isSuppressed} onChange={suppress}>
          {t('projects.home.deleteConfirmation.suppressCheckbox')}
        </Checkbox>
      }
      actions={
        <>
          <Button
            variant="secondary"
            minWidth="8rem"
            data-closes-dialog
            onClick={() => {
              suppress(false)
              onCancel()
            }}
          >
            {t('projects.home.deleteConfirmation.cancelButton')}
          </Button>
          <Button variant="danger" minWidth="8rem" data-testid="delete-project" loading={isDeleting} onClick={confirm}>
            {t('projects.home.deleteConfirmation.deleteButton')}
          </Button>
        </>
      }
    >
      <p>{t({ id: 'projects.home.deleteConfirmation.description', values })}</p>
      <p className="mt-3">{t('projects.home.deleteConfirmation.ratings')}</p>
    </ModalShell>
  )
}
