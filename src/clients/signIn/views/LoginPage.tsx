/*
 * Shows a form for e-mail and password and hands what was entered to the store as a loginRequest.
 * The result comes back through the `auth` state: `isFetching` drives the button, and the errors
 * appear at the password field. Empty fields are caught in the form itself and never reach the
 * store.
 */
import { type FormEvent, useEffect, useState } from 'react'
import { useDispatch, useSelector } from 'react-redux'
import type { RootState } from '../../../core/store.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { TextInput } from '../../../ui/forms/TextInput.tsx'
import { FullPageLayout } from '../../../ui/layout/FullPageLayout.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { useShowModal } from '../../../ui/modal/useModal.ts'
import { Logo } from '../../../ui/pictures/Logo.tsx'
import { openCreateAccountPage } from '../accountPages.ts'
import { clearErrors, loginRequest } from '../state.ts'

/** Developers need not type their sign-in. No other build contains these settings. */
const initial =
  import.meta.env.MODE === 'development'
    ? {
        email: import.meta.env.VITE_SIGN_IN_EMAIL || '(see .env.sample to autopopulate)',
        password: import.meta.env.VITE_SIGN_IN_PASSWORD,
      }
    : undefined

/** Signs in without a browser. */
export function LoginPage() {
  return (
    <FullPageLayout className="py-4" headerImage={<Logo width={256} height={160} />}>
      <LoginForm />
      <p className="mt-8 text-14">
        <Message
          id="auth.login.createAccount"
          values={{
            link: text => (
              <LinkButton data-testid="additional-link" onClick={() => void openCreateAccountPage()}>
                {text}
              </LinkButton>
            ),
          }}
        />
      </p>
    </FullPageLayout>
  )
}

function LoginForm() {
  const { t } = useTranslation()
  const dispatch = useDispatch()
  const showModal = useShowModal()
  const { isFetching, errors } = useSelector((state: RootState) => state.auth)
  const [missing, setMissing] = useState({ email: false, password: false })
  // Runs when the form goes away. The errors live in the store, so they would otherwise be there
  // again the next time it opens.
  useEffect(() => () => void dispatch(clearErrors()), [dispatch])

  function submit(event: FormEvent<HTMLFormElement>) {
    event.preventDefault()
    // The inputs keep their own values, so these are read from the form at the moment of
    // submitting.
    const fields = new FormData(event.currentTarget)
    // An address of only spaces becomes '' and counts as missing. The password is not trimmed,
    // because spaces can be part of it.
    const email = String(fields.get('email')).trim()
    const password = String(fields.get('password'))
    // Both flags are set on each submit, so a field that has been filled in loses its message.
    setMissing({ email: !email, password: !password })
    // Checking `isFetching` keeps a second submit, for instance with Enter, from starting another
    // sign-in while one is running.
    if (email && password && !isFetching) dispatch(loginRequest({ email, password, trigger: 'login-form' }))
  }

  // Joins all errors into one text, '' when there are none. A missing password takes precedence
  // over it, since both use the same field.
  const refusal = errors.map(({ message }) => t({ id: message })).join(',')
  return (
    <form noValidate data-testid="login-form" onSubmit={submit} className="mt-8 flex w-96 flex-col gap-3 text-left">
      <h1 data-testid="form-header" className="mb-4 text-balance text-center font-light text-22">
        <Message id="auth.login.heading" />
      </h1>
      <TextInput
        type="email"
        name="email"
        defaultValue={initial?.email}
        autoComplete="username"
        autoFocus
        placeholder={t('auth.login.email')}
        error={missing.email && t('auth.login.error.emailRequired')}
      />
      <TextInput
        type="password"
        name="password"
        defaultValue={initial?.password}
        autoComplete="current-password"
        placeholder={t('auth.login.password')}
        error={missing.password ? t('auth.login.error.passwordRequired') : refusal}
      />
      <LinkButton
        data-testid="reset-password-button"
        className="self-end text-12"
        onClick={() => showModal({ type: 'reset-password' })}
      >
        <Message id="auth.login.forgotPassword" />
      </LinkButton>
      <Button type="submit" data-testid="login-button" loading={isFetching} className="mt-3">
        <Message id="auth.login.submit" />
      </Button>
    </form>
  )
}
