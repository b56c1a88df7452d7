import { useDispatch } from 'react-redux'
import { contactSupport, sendSilentSupportPack } from '../../analytics/supportPack.ts'
import { requestSignInGate } from '../../core/actions.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { appHistory } from '../../core/appHistory.ts'
import { routes } from '../../core/routes.ts'
import { ErrorScreen } from '../../ui/errors/ErrorScreen.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useRunOnce } from '../../ui/useRunOnce.ts'

/** Shown when the engine answered too late. Trying again often helps. */
export function TimeoutErrorPage({ errorCode }: { errorCode: string }) {
  const dispatch = useDispatch()
  useRunOnce(sendSilentSupportPack)
  const retry = () => {
    trackAnalyticsEvent({ topic: 'timeout_error_page_retry_clicked' })
    appHistory.push(routes.startup)
    dispatch(requestSignInGate())
  }
  return (
    <ErrorScreen
      testId="timeout-error-page"
      errorCode={errorCode}
      primaryFirst
      primaryActionMessage={<Message id="errors.timeoutErrorPage.retry" />}
      primaryAction={retry}
      secondaryActionMessage={<Message id="errors.errorPage.contactSupport" />}
      secondaryAction={contactSupport}
      analyticsEvent={{ topic: 'timeout_error_page_shown', data: {} }}
    />
  )
}
