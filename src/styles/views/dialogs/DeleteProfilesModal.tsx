/*
 * Confirms the deletion of presets by button or Enter key, with a checkbox that suppresses this
 * question in future. The checkbox is saved at once, not on confirmation, so the ways of backing
 * out have to reset it. A successful deletion hides the dialog and leaves the saved choice alone.
 */
import { useContext, useEffect, useState } from 'react'
import { Button } from '../../../ui/buttons/Button.tsx'
import { Checkbox } from '../../../ui/forms/Checkbox.tsx'
import { useEnterKey } from '../../../ui/keys/useEnterKey.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ModalCloseReasonContext } from '../../../ui/modal/ModalHost.tsx'
import { ModalShell } from '../../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { deleteProfiles } from '../../deletion.ts'
import { suppressProfilesDeleteModal } from '../../remembered.ts'

/** It closes once they are deleted; what the engine refuses can be tried again. */
export function DeleteProfilesModal({ profiles }: { profiles: readonly { id: string }[] }) {
  const { t } = useTranslation()
  const hideModal = useHideModal()
  const [state, setState] = useState<'asking' | 'deleting' | 'failed'>('asking')
  // Mirrors the saved setting for the checkbox. It starts unticked, whatever is stored.
  const [isSuppressed, setSuppressed] = useState(false)
  const isDeleting = state === 'deleting'
  const values = { count: profiles.length }
  // Writes the setting and the state together, so that the tick and the stored value agree.
  const suppress = (value: boolean) => {
    suppressProfilesDeleteModal.set(value)
    setSuppressed(value)
  }
  async function confirm() {
    // The Enter key calls this directly, past the button with its loading state. Without the
    // check, a second press would start the same deletion twice.
    if (isDeleting) return
    setState('deleting')
    if (await deleteProfiles(profiles.map(({ id }) => id))) hideModal()
    else setState('failed')
  }
  useEnterKey(() => void confirm())

  const closeReason = useContext(ModalCloseReasonContext)
  // The cleanup reads the ref when the dialog goes away, not when the effect is set up, so it sees
  // a reason that was set just before closing. Without a reason the setting stays as ticked.
  useEffect(() => () => void (closeReason.current && suppressProfilesDeleteModal.set(false)), [closeReason]) // as by "Cancel"

  return (
    <ModalShell
      testId="delete-profile-modal"
      title={t({ id: 'profiles.deleteConfirmationModal.title', values })}
      footerStart={
        <Checkbox isSelected={isSuppressed} onChange={suppress}>
          {t('profiles.deleteConfirmationModal.suppressCheckbox')}
        </Checkbox>
      }
      actions={
        <>
          <Button
            variant="secondary"
            minWidth="8rem"
            data-closes-dialog
            onClick={() => {
              // Takes back a tick that was already saved; cancelling must not silence later
              // questions.
              suppress(false)
              hideModal()
            }}
          >
            {t('profiles.deleteConfirmationModal.cancelButton')}
          </Button>
          <Button variant="danger" minWidth="8rem" data-testid="delete-profile" loading={isDeleting} onClick={confirm}>
            {t('profiles.deleteConfirmationModal.deleteButton')}
          </Button>
        </>
      }
    >
      <p>{t({ id: 'profiles.deleteConfirmationModal.description', values })}</p>
      {state === 'failed' && (
        <p role="alert" className="mt-3 text-voltorb">
          {t('profiles.deleteConfirmationModal.submit.error')}
        </p>
      )}
    </ModalShell>
  )
}
