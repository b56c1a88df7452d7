/*
 * Checks the address in the form, dispatches resetPassword and reports to analytics how the dialog
 * was used. Submitting does not close the dialog; in this component only the cancel button does.
 */
import { type FormEvent, useEffect, useId, useRef, useState } from 'react'
import { useDispatch } from 'react-redux'
import { trackAnalyticsEvent } from '../../../core/analytics.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { TextInput } from '../../../ui/forms/TextInput.tsx'
import type { MessageId } from '../../../ui/locales/messages.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ModalShell } from '../../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { resetPassword } from '../state.ts'

/** Requests a link to choose a new password. The form stays open until the e-mail has been sent. */
export function ResetPasswordForm() {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const hideModal = useHideModal()
  // The submit button stands among the modal's actions, outside the form element, and is tied to
  // it by this id.
  const form = useId()
  const [problem, setProblem] = useState<MessageId & `auth.${string}`>()
  // A ref, because the clean-up below belongs to the first render and would see a state value as
  // it was then, 'cancel'.
  const choice = useRef<'cancel' | 'send'>('cancel')

  useEffect(() => {
    trackAnalyticsEvent({ topic: 'forgot_your_password_dialog_opened' })
    return () => trackAnalyticsEvent({ topic: 'forgot_your_password_dialog_closed', data: { choice: choice.current } })
  }, [])

  function submit(event: FormEvent<HTMLFormElement>) {
    event.preventDefault()
    const { value, validity } = event.currentTarget.elements.namedItem('email') as HTMLInputElement
    // An empty e-mail input is valid unless it is required, so this needs a check of its own.
    if (!value) return setProblem('auth.login.error.emailRequired')
    // `noValidate` only turns off the browser's own messages; `validity` is still worked out.
    if (!validity.valid) return setProblem('auth.resetPassword.error.invalidEmail')
    setProblem(undefined)
    // Stays 'send' even if the user cancels afterwards.
    choice.current = 'send'
    dispatch(resetPassword({ email: value }))
  }

  return (
    <ModalShell
      testId="reset-password-modal"
      title={<span data-testid="reset-password-title">{t('auth.resetPassword.title')}</span>}
      actions={
        <>
          <Button variant="secondary" minWidth="10rem" onClick={hideModal}>
            {t('common.cancel')}
          </Button>
          <Button type="submit" form={form} minWidth="10rem" data-testid="reset-password-submit">
            {t('auth.resetPassword.send')}
          </Button>
        </>
      }
    >
      <form id={form} noValidate onSubmit={submit}>
        <TextInput
          testId="reset-password-email"
          type="email"
          name="email"
          autoFocus
          placeholder={t('auth.resetPassword.emailPlaceholder')}
          error={problem && t({ id: problem })}
        />
      </form>
    </ModalShell>
  )
}
