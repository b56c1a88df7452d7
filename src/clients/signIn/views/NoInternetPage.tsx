/*
 * Explains that a network is needed and offers a button that starts the sign-in again.
 */
import { useDispatch } from 'react-redux'
import { useLocation } from 'react-router'
import { Button } from '../../../ui/buttons/Button.tsx'
import { FullPageLayout } from '../../../ui/layout/FullPageLayout.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { initiateAuthFlow } from '../state.ts'

/** Shown without a network, which the first sign-in needs. */
export function NoInternetPage() {
  const dispatch = useDispatch()
  // A retry that leads back here has a new key, so the page is mounted afresh and the button gets
  // the focus again.
  return (
    <FullPageLayout key={useLocation().key} heading={<Message id="auth.noInternet.heading" />}>
      <Button autoFocus className="mt-8" onClick={() => dispatch(initiateAuthFlow())}>
        <Message id="auth.noInternet.cta" />
      </Button>
    </FullPageLayout>
  )
}
