import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { ModalShell } from '../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../ui/modal/useModal.ts'

/**
 * Asks before it deletes the database. Pressing Enter is not enough to confirm. The dialog stays open afterwards,
 * because the application restarts.
 */
export function DeleteDatabaseConfirmation() {
  const { t } = useTranslation()
  const hideModal = useHideModal()
  const clear = () => {
    trackAnalyticsEvent({ topic: 'clear_database', optimistic: true }) // the page is about to close
    tessaryApi.messages.send('purge-database')
  }
  return (
    <ModalShell
      testId="delete-database-confirmation-modal"
      title={t('database.deleteConfirmation.title')}
      onClose={hideModal}
      actions={
        <>
          <Button variant="secondary" minWidth="10rem" onClick={hideModal}>
            {t('database.deleteConfirmation.cancelButton')}
          </Button>
          <Button minWidth="10rem" onClick={clear}>
            {t('database.deleteConfirmation.confirmButton')}
          </Button>
        </>
      }
    >
      <p>{t('database.deleteConfirmation.description')}</p>
      <p className="mt-3 font-semibold">{t('database.deleteConfirmation.ratings')}</p>
    </ModalShell>
  )
}
