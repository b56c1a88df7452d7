/*
 * Shows the kit's feedback: buttons that raise a toast or open a dialog when clicked, and progress
 * indicators that stand in view from the start. A toast click calls toast directly, while a
 * confirmation click goes through confirm and showModal, and its answer comes back as another
 * toast. The component keeps no state of its own, so a click leaves this section as it was.
 */
import { Button } from '../../ui/buttons/Button.tsx'
import type { ConfirmationOptions } from '../../ui/modal/requests.ts'
import { useShowModal } from '../../ui/modal/useModal.ts'
import { ProgressLoader } from '../../ui/progress/ProgressLoader.tsx'
import { Spinner } from '../../ui/progress/Spinner.tsx'
import { StatusToast } from '../../ui/toasts/StatusToast.tsx'
import { toast } from '../../ui/toasts/toast.ts'
import { DialogsByType } from './dialogs.tsx'
import { Errors } from './Errors.tsx'
import { Sample, Section } from './Sample.tsx'

export function Messages() {
  const showModal = useShowModal()
  // Runs while rendering and returns the click handler, so showModal waits for the click. The two
  // callbacks come after the spread and therefore replace any that a caller passes in, which keeps
  // the three samples answering with a toast.
  const confirm = (options: ConfirmationOptions) => () =>
    showModal({
      type: 'confirmation',
      options: { ...options, onConfirm: () => toast.info('Confirmed'), onCancel: () => toast.info('Cancelled') },
    })
  // Shared by the three confirmation samples, so they differ just in title and type; the standard
  // one passes no type at all.
  const description = 'Your ratings and edits stay where they are. Only the pictures made for speed are removed.'
  return (
    <Section title="Toasts, dialogs, progress">
      <Sample name="toast">
        <Button compact variant="secondary" onClick={() => toast.info('Reading the card', { spinner: true })}>
          info
        </Button>
        <Button compact variant="secondary" onClick={() => toast.success('Backup complete')}>
          success
        </Button>
        <Button
          compact
          variant="secondary"
          onClick={() => toast.error({ messageId: 'toast.projects.renameFailed' }, { url: 'https://example.com' })}
        >
          error
        </Button>
        <Button
          compact
          variant="secondary"
          onClick={() =>
            toast.custom(<StatusToast>Close-ups are open</StatusToast>, { persistent: true, id: 'custom' })
          }
        >
          custom
        </Button>
      </Sample>
      <Sample name="ConfirmationModal">
        <Button compact variant="secondary" onClick={confirm({ title: 'Clear the cache?', description })}>
          standard
        </Button>
        <Button
          compact
          variant="secondary"
          onClick={confirm({ title: 'Clear the cache?', description, type: 'warning' })}
        >
          warning
        </Button>
        <Button compact variant="secondary" onClick={confirm({ title: 'All done', description, type: 'info' })}>
          info
        </Button>
      </Sample>
      <DialogsByType />
      <Errors />
      <Sample name="Spinner">
        <Spinner variant="loading" />
        <Spinner variant="ellipses" />
        <Spinner variant="edit" />
        <ProgressLoader />
        <ProgressLoader size={30} />
        <ProgressLoader size={30} slow />
        {['spinner-md', 'spinner-md-light', 'spinner-fileTransferGray', 'spinner-thumb'].map(name => (
          <span key={name} className={name} />
        ))}
      </Sample>
    </Section>
  )
}
