/*
 * Asks before presets are deleted, runs the deletion and reports a failure in the same dialog.
 * Confirming moves the state from asking to deleting; success hides the dialog, while failure
 * shows an alert and leaves the button usable for another attempt.
 */
import { useState } from 'react'
import { useStore } from 'react-redux'
import type { RootState } from '../../../core/store.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { DeletionModal } from '../../../ui/modal/DeletionModal.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { deleteProfiles } from '../../deletion.ts'
import { suppressProfilesDeleteModal } from '../../remembered.ts'
import { selectImageCountOfStyles } from '../../select.ts'

/** The dialog closes after the deletion. If the engine refuses, the photographer can try again. */
export function DeleteProfilesConfirmationModal({ profiles }: { profiles: readonly { id: string; name: string }[] }) {
  const { t } = useTranslation()
  const hideModal = useHideModal()
  const [state, setState] = useState<'asking' | 'deleting' | 'failed'>('asking')
  const ids = profiles.map(({ id }) => id)
  // The name is that of the first preset; the count lets the message choose its wording. An empty
  // list gives a count of 0 and an empty name.
  const values = { count: ids.length, name: profiles[0]?.name ?? '' }
  // Read from the store without subscribing, and kept from the first render. The number in the
  // warning thus stays the same while the dialog is open, even if the deletion changes the store.
  const [imageCount] = useState(selectImageCountOfStyles(useStore<RootState>().getState(), ids))
  async function confirm() {
    // Also removes the alert of an earlier failed attempt.
    setState('deleting')
    if (await deleteProfiles(ids)) hideModal()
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
      {imageCount > 0 && (
        <p className="mt-3">{t({ id: 'profiles.deleteConfirmationModal.inUse', values: { ...values, imageCount } })}</p>
      )}
      {state === 'failed' && (
        <p role="alert" className="mt-3 text-voltorb">
          {t('profiles.deleteConfirmationModal.submit.error')}
        </p>
      )}
    </DeletionModal>
  )
}
