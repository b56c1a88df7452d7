import { clearCloudResponseCache } from '../../clients/cloud/cache.ts'
import type { RequestError } from '../../clients/engine/result.ts'
import { authTokenStore } from '../../clients/signIn/tokens.ts'
import { signOut } from '../../clients/signIn/workflows.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { appHistory } from '../../core/appHistory.ts'
import { reportError } from '../../core/log.ts'
import { ENGINE_GIVEN_UP, routes } from '../../core/routes.ts'
import type { AppStore } from '../../core/store.ts'
import { selectActiveProjectId } from '../../projects/select.ts'
import { toast } from '../../ui/toasts/toast.ts'

/** A failed request, without which the user's data cannot be shown. */
export type StartupFailure = RequestError & { url?: string }

/** Signs out if the cloud no longer knows the user. Otherwise, it shows the error page. */
export function handleStartupApiError(failure: StartupFailure): void {
  const errorCode = failure.url?.includes('/projects') ? 'ERR02' : 'ERR103'
  trackAnalyticsEvent({ topic: 'startup_error', data: { error: `${errorCode} - ${JSON.stringify(failure)}` } })
  if (failure.status === 401) {
    authTokenStore.keepOnlyRefreshToken()
    clearCloudResponseCache()
    signOut(appHistory.replace, { signedOut: true })
    toast.error({ messageId: 'preload.error.startup', values: { errorCode } }, { survivesNavigation: true })
    return
  }
  appHistory.replace(routes.errorPage, { errorCode })
  reportError(failure, { errorCode })
}

/** Shows the error page when the engine has crashed so often that it is not restarted again. */
export function listenForQuorrinCrash({ getState }: AppStore): void {
  tessaryApi.messages.on('quorrin-crashed', (_, { retryCount }) => {
    const projectId = selectActiveProjectId(getState()) ?? ''
    trackAnalyticsEvent({
      topic: 'quorrin_brainfail',
      data: { success: true, error: '', project_id: projectId, retry_count: retryCount },
    })
    appHistory.replace(routes.errorPage, { errorCode: ENGINE_GIVEN_UP })
  })
  tessaryApi.messages.send('engine-awaited')
}
