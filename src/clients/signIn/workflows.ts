import { requestBootstrap, requestLogout, requestSignInGate } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'
import { log } from '../../core/log.ts'
import type { AppStore } from '../../core/store.ts'
import { hideModal } from '../../ui/modal/state.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { cloudApi } from '../cloud/api.ts'
import { clearCloudResponseCache } from '../cloud/cache.ts'
import { networkStatus } from '../cloud/networkStatus.ts'
import type { RequestError } from '../engine/result.ts'
import { askToSwitch } from './askToSwitch.tsx'
import { tokenOfLink, userIdOf } from './claims.ts'
import { resetProblem } from './errors.ts'
import { initiateAuthFlow, loginFailure, loginRequest, loginSuccess, resetPassword } from './state.ts'
import { authTokenStore } from './tokens.ts'

/** Builds for the company's own staff accept only these addresses. */
const STAFF = /^[\w.%+-]+@orvelle\.example$/i

type ReplaceRoute = (path: string, state?: object) => void

/** Signs in with the form or with a link from the browser, and signs out again. */
export function authWorkflow({ dispatch }: AppStore, replaceRoute: ReplaceRoute): void {
  listen({
    actionCreator: loginRequest,
    async effect({ payload: { email, password, trigger } }) {
      const errors = await signIn({ email, password })
      if (errors) {
        authTokenStore.clearTokens()
        dispatch(loginFailure({ errors, trigger }))
        return
      }
      dispatch(loginSuccess({ email, trigger }))
      replaceRoute('/startup')
      dispatch(requestSignInGate())
    },
  })

  tessaryApi.messages.on('auth-token-received', async (_, link) => {
    const token = tokenOfLink(link)
    if (!token || !(await isWanted(token))) return
    // The token of a link can be used only once, so requests need one of their own.
    if (await authTokenStore.tessaryTokenReceived(token)) await authTokenStore.refreshTokens()
    dispatch(requestBootstrap()) // signs out when the token is useless
    dispatch(loginSuccess({ trigger: 'auto' }))
  })

  listen({
    actionCreator: resetPassword,
    async effect({ payload }) {
      const { error } = await cloudApi.resetPassword(payload)
      if (error) return toast.error({ messageId: resetProblem(error) }, { duration: 10_000 })
      dispatch(hideModal())
      toast.success({ messageId: 'auth.resetPassword.toast.checkEmail' })
    },
  })

  listen({
    actionCreator: initiateAuthFlow,
    effect: () => (networkStatus.isOffline ? replaceRoute('/auth-no-internet') : signOut(replaceRoute)),
  })
  listen({
    actionCreator: requestLogout,
    effect() {
      authTokenStore.clearTokens()
      clearCloudResponseCache()
      signOut(replaceRoute, { signedOut: true })
    },
  })
  tessaryApi.messages.on('log-out', () => dispatch(requestLogout()))
}

/** Whether a link may sign in: when nobody or the same user is signed in, or when the current user agrees. */
async function isWanted(token: string): Promise<boolean> {
  const userId = authTokenStore.getUserId()
  if (userId === null || userId === userIdOf(token)) return true
  const { data } = await cloudApi.getUserOf(token)
  return !!data && (await askToSwitch(data.data.attributes.email))
}

/** Leads to the sign-in. `signedOut`: a user was signed in until now. */
export function signOut(replaceRoute: ReplaceRoute, { signedOut } = { signedOut: false }): void {
  const isDevelopment = import.meta.env.MODE === 'development' && import.meta.env.VITE_SIGN_IN_BY_LINK !== 'true'
  if (tessaryApi.environment.isBenchmarkTest || isDevelopment) replaceRoute('/login')
  else replaceRoute('/auth-landing', { signedOut })
}

/** Signs in. Returns the error, if there was one. */
async function signIn(given: {
  email: string
  password: string
}): Promise<RequestError | { code: string } | undefined> {
  if (tessaryApi.environment.bundleId.endsWith('.internal') && !STAFF.test(given.email))
    return { code: 'internal-orvelle' }
  const { data, error } = await cloudApi.login(given)
  if (error) return error
  if (!(await authTokenStore.tessaryTokenReceived(data.access_token))) {
    log.error('Failed to login')
    return { code: 'unknown' }
  }
  return (await cloudApi.getAccounts()).error
}
