import { useSelector } from 'react-redux'
import { selectIsActiveProjectMetadataRead } from '../../../projects/select.ts'
import { selectMetadataProgress } from '../../../projects/workflows/progress.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { useEnterKey } from '../../../ui/keys/useEnterKey.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ModalShell } from '../../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'

/** Explains why capture times cannot be changed yet. */
export function ReadingCaptureTimesModal() {
  const { t } = useTranslation()
  const hideModal = useHideModal()
  const { timeRemaining } = useSelector(selectMetadataProgress)
  const isRead = useSelector(selectIsActiveProjectMetadataRead)
  useEnterKey(hideModal)
  return (
    <ModalShell
      title={t('captureTime.readingModal.title')}
      width={670}
      onClose={hideModal}
      actions={<Button onClick={hideModal}>{t('captureTime.readingModal.button.okay')}</Button>}
    >
      {isRead && !timeRemaining ? (
        t('captureTime.readingModal.complete')
      ) : (
        <Message
          id="captureTime.readingModal.waitingNotice"
          values={{ timeRemaining: timeRemaining ? String(t(timeRemaining)) : 'null' }}
        />
      )}
    </ModalShell>
  )
}
