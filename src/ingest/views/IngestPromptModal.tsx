/*
 * Offers to open the ingest page for one mount point and records the outcome. One event is sent
 * when the dialog appears, and another with true or false when it is answered.
 */
import { trackIngest } from '../../analytics/events/ingest.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { ConfirmationModal } from '../../ui/modal/ConfirmationModal.tsx'
import { useRunOnce } from '../../ui/useRunOnce.ts'
import { openIngestPage } from '../openIngestPage.ts'

/** Asks whether to copy photographs from a card that was just inserted. */
export function IngestPromptModal({ mountPoint }: { mountPoint: string }) {
  useRunOnce(() => trackIngest('ingest_card_added_modal_opened', {}))
  // The outcome is true for confirming and false for cancelling.
  const tell = (ingest_outcome: boolean) => trackIngest('ingest_card_added_modal_closed', { ingest_outcome })
  return (
    <ConfirmationModal
      width={650}
      title={<Message id="ingest.promptModal.title" />}
      description={<Message id="ingest.promptModal.description" />}
      cancelText={<Message id="ingest.promptModal.cancelText" />}
      confirmText={<Message id="ingest.promptModal.confirmText" />}
      onConfirm={() => {
        // The answer is recorded before the page opens, and the second argument tells that page's
        // opener that the request came from this dialog.
        tell(true)
        openIngestPage(mountPoint, 'ingest_cta_drive_mounted_modal')
      }}
      onCancel={() => tell(false)}
    />
  )
}
