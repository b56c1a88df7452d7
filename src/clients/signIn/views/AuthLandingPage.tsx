/*
 * Leads through the sign-in in three steps: a button that opens the browser, a page that waits for
 * the user to come back, and a spinner once a link with a token has arrived. The token is only
 * checked for presence here and not used. No step follows the spinner, so it stays until a
 * navigation replaces or restarts the page.
 */
import { useState } from 'react'
import { useLocation } from 'react-router'
import { appHistory } from '../../../core/appHistory.ts'
import { routes } from '../../../core/routes.ts'
import { useIpcListener } from '../../../core/useIpcListener.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { FullPageLayout } from '../../../ui/layout/FullPageLayout.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { Spinner } from '../../../ui/progress/Spinner.tsx'
import { networkStatus } from '../../cloud/networkStatus.ts'
import { openSignInPage } from '../accountPages.ts'
import { tokenOfLink } from '../claims.ts'

type Step = 'landing' | 'head-to-browser' | 'processingBrowserDeepLink'

/** Signs in on the account pages in the system's browser, which return the sign-in with a link. */
export function AuthLandingPage() {
  // Each navigation has a new key, which remounts the component and resets both `step` and
  // `returns`.
  return <AuthLanding key={useLocation().key} /> // a refused sign-in starts again
}

function AuthLanding() {
  const { state } = useLocation()
  const [step, setStep] = useState<Step>('landing')
  const [returns, setReturns] = useState(0)

  // Listens in every step, so a link also counts after the user has gone back to the landing step.
  useIpcListener('auth-token-received', link => {
    if (tokenOfLink(link)) setStep('processingBrowserDeepLink')
  })
  function signIn() {
    if (networkStatus.isOffline) return appHistory.replace(routes.authNoInternet)
    // Without a location state, `authCheck` is false.
    void openSignInPage({ authCheck: !!state?.signedOut })
    setStep('head-to-browser')
  }
  /** After the third return, the browser evidently does not work, so this leads to the form. */
  function goBack() {
    // `returns` counts the earlier returns: the first click sees 0, the second 1, and the third 2,
    // which is more than 1.
    if (returns > 1) return appHistory.replace(routes.login)
    setStep('landing')
    setReturns(returns + 1)
  }

  if (step === 'landing')
    return (
      <FullPageLayout key={step} headerImage>
        <Button autoFocus className="mt-12" onClick={signIn}>
          <Message id="auth.authLanding.cta.signInWithBrowser" />
        </Button>
      </FullPageLayout>
    )
  if (step === 'head-to-browser')
    return (
      <FullPageLayout key={step} heading={<Message id="auth.authLanding.heading.headToBrowser" />}>
        <button type="button" data-testid="additional-link" className="mt-8 text-14" onClick={goBack}>
          <Message
            id="auth.authLanding.altAction.backToBrowser"
            values={{ underline: text => <span className="underline">{text}</span> }}
          />
        </button>
      </FullPageLayout>
    )
  return (
    <FullPageLayout key={step}>
      <Spinner variant="circular" size={50} />
    </FullPageLayout>
  )
}
