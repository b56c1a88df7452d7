import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { ConfirmationModal } from '../../ui/modal/ConfirmationModal.tsx'
import { useHideModal } from '../../ui/modal/useModal.ts'

/** Stays when it is confirmed: the application starts again in a moment. */
export function DeleteDatabaseConfirmation() {
  const { t } = useTranslation()
  return (
    <ConfirmationModal
      title={t('database.deleteConfirmation.title')}
      description={
        <>
          <p>{t('database.deleteConfirmation.description')}</p>
          <p className="mt-3 font-semibold">{t('database.deleteConfirmation.ratings')}</p>
        </>
      }
      confirmText={t('database.deleteConfirmation.confirmButton')}
      cancelText={t('database.deleteConfirmation.cancelButton')}
      disableAutoHide
      onCancel={useHideModal()}
      onConfirm={() => {
        trackAnalyticsEvent({ topic: 'clear_database', optimistic: true }) // the page ends in a moment
        tessaryApi.messages.send('purge-database')
      }}
    />
  )
}
