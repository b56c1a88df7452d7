/*
 * Shows a question with a confirm button and, except for the type `info`, a cancel button. Every
 * answer runs through `closing`, which ties hiding the dialog to the caller's callback.
 */
import { Button } from '../buttons/Button.tsx'
import { useEnterKey } from '../keys/useEnterKey.ts'
import { useTranslation } from '../locales/useTranslation.ts'
import { ModalShell } from './ModalShell.tsx'
import type { ConfirmationOptions } from './requests.ts'
import { useHideModal } from './useModal.ts'

/** Asks for a confirmation before something is done. */
export function ConfirmationModal({
  title,
  description,
  confirmText,
  cancelText,
  type = 'standard',
  width,
  onConfirm,
  onCancel,
  onClose = onCancel,
  disablePadding,
  className,
  disableAutoHide,
}: ConfirmationOptions) {
  const { t } = useTranslation()
  const hideModal = useHideModal()
  // Returns a handler that hides the dialog first and then runs the callback, if there is one.
  // With `disableAutoHide` only the callback runs, and the dialog stays until the caller hides it.
  const closing = (callback?: () => void) => () => {
    if (!disableAutoHide) hideModal()
    callback?.()
  }
  // Shared by the button and the Enter key, so both take the same steps.
  const confirm = closing(onConfirm)

  useEnterKey(confirm)

  // `className` and `disablePadding` style the buttons, not the frame.
  const buttonProps = { minWidth: '10rem', disablePadding, className }
  // `closing` returns a function even without a callback, so `ModalShell` always shows its close
  // button here, also for `info`. Without an `onClose`, it acts like "Cancel".
  return (
    <ModalShell
      testId="confirmation-modal"
      title={title}
      width={width}
      onClose={closing(onClose)}
      actions={
        <>
          {type !== 'info' && (
            <Button
              {...buttonProps}
              variant="secondary"
              data-testid="confirmation-modal-cancel"
              data-closes-dialog
              onClick={closing(onCancel)}
            >
              {cancelText ?? t('common.cancel')}
            </Button>
          )}
          <Button
            {...buttonProps}
            variant={type === 'warning' ? 'danger' : 'primary'}
            data-testid="confirmation-modal-confirm"
            onClick={confirm}
          >
            {confirmText ?? t('common.confirm')}
          </Button>
        </>
      }
    >
      {description}
    </ModalShell>
  )
}
