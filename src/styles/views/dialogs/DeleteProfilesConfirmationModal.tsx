import { useState } from 'react'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { DeletionModal } from '../../../ui/modal/DeletionModal.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { deleteProfiles } from '../../deletion.ts'
import { suppressProfilesDeleteModal } from '../../remembered.ts'

/** It closes once they are deleted; what the engine refuses can be tried again. */
export function DeleteProfilesConfirmationModal({ profiles }: { profiles: readonly { id: string }[] }) {
  const { t } = useTranslation()
  const hideModal = useHideModal()
  const [state, setState] = useState<'asking' | 'deleting' | 'failed'>('asking')
  const values = { count: profiles.length }
  async function confirm() {
    setState('deleting')
    if (await deleteProfiles(profiles.map(({ id }) => id))) hideModal()
    else setState('failed')
  }
  return (
    <DeletionModal
      testId="delete-profile-modal"
      title={t({ id: 'profiles.deleteConfirmationModal.title', values })}
      texts={{
        suppress: t('profiles.deleteConfirmationModal.suppressCheckbox'),
        cancel: t('profiles.deleteConfirmationModal.cancelButton'),
        delete: t('profiles.deleteConfirmationModal.deleteButton'),
      }}
      suppression={suppressProfilesDeleteModal}
      deleteTestId="delete-profile"
      isDeleting={state === 'deleting'}
      onConfirm={() => void confirm()}
      onCancel={hideModal}
    >
      <p>{t({ id: 'profiles.deleteConfirmationModal.description', values })}</p>
      {state === 'failed' && (
        <p role="alert" className="mt-3 text-voltorb">
          {t('profiles.deleteConfirmationModal.submit.error')}
        </p>
      )}
    </DeletionModal>
  )
}
