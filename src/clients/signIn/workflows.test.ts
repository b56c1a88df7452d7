/*
 * Runs the sign-in workflow against a simulated cloud and watches the token store, the app store
 * and a recorded list of routes. The cloud is started and Anna is registered before the store,
 * token and workflow modules are loaded, and the workflow is connected once for the whole run. The
 * tests share all of this, so tokens and routes are emptied before each one, while the app store
 * keeps its state. Most of the work happens in asynchronous listeners, which is why many
 * expectations poll.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { hideModal } from '../../ui/modal/state.ts'
import { startCloudForPage } from '../cloud/testing.ts'
import { userIdOf } from './claims.ts'
import { initiateAuthFlow, loginRequest, resetPassword } from './state.ts'

const anna = { email: 'anna@example.com', password: 'sheep over hedges' }
let cloud: Awaited<ReturnType<typeof startCloudForPage>>
let appToken: string
let store: typeof import('../../app/store.ts')['appStore']
let tokens: typeof import('./tokens.ts')['authTokenStore']
const routes: unknown[][] = []

beforeAll(async () => {
  cloud = await startCloudForPage()
  appToken = await cloud.signUp(anna)
  store = (await import('../../app/store.ts')).appStore
  tokens = (await import('./tokens.ts')).authTokenStore
  const { authWorkflow } = await import('./workflows.ts')
  // Keeps the arguments of each call as one array, so a route without state is recorded as
  // ['/startup'] and one with state has two elements.
  authWorkflow(store, (...route) => routes.push(route))
})
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {}) // there is no engine to tell
  tokens.clearTokens()
  // Empties the array in place, because the callback given to authWorkflow holds on to this same
  // one.
  routes.length = 0
})
afterAll(() => cloud.end())

const signIn = (fields: object) => store.dispatch(loginRequest({ ...anna, trigger: 'login-form', ...fields }))
const isDone = () => !store.getState().auth.isFetching

test('the form signs in and leads to the start', async () => {
  signIn({})
  await expect.poll(() => routes).toEqual([['/startup']])
  expect(tokens.validOnlineSession).toBe(true)
})

// In the last case the password is accepted and a later request fails. The listener clears the
// tokens before it dispatches loginFailure, so nothing gained half-way stays behind.
test.each([
  ['a wrong password', { password: 'wrong' }, {}, 'invalidCredentials'],
  ['no network', {}, { unreachable: true }, 'noInternetSignIn'],
  ['a cloud in trouble', {}, { status: { logIn: 500 } }, 'unknown'],
  ['a sign-in that breaks half-way', {}, { status: { getWebToken: 500 } }, 'unknown'],
])('%s: the form says so, and nobody is signed in', async (_, fields, trouble, message) => {
  cloud.trouble(trouble)
  signIn(fields)
  await expect.poll(isDone).toBe(true)
  // Ends the trouble before the comparisons, so that one that fails does not carry it into the
  // next test.
  cloud.trouble({})
  // Compares the last part of each dotted message id, and the whole array, so a second error would
  // fail the test too.
  expect(store.getState().auth.errors.map(error => error.message.split('.').at(-1))).toEqual([message])
  expect([routes, tokens.getToken()]).toEqual([[], null])
})

test('a link from the browser signs in; one without a token changes nothing', async () => {
  // Without a token in the link, the listener returns before it awaits anything, so the result can
  // be checked at once.
  cloud.sendFromMain('auth-token-received', 'orvelletessary://auth?other=1&')
  expect(tokens.getToken()).toBeNull()
  const token = await cloud.signUpForLink({ ...anna, email: 'ben@example.com' })
  cloud.sendFromMain('auth-token-received', `orvelletessary://auth?token=${token}&`)
  // The token of the link is stored first and then replaced by refreshTokens. Waiting for a token
  // that is neither null nor the one of the link shows that both steps are done.
  await expect.poll(() => tokens.getToken() !== null && tokens.getToken() !== token).toBe(true)
  expect(tokens.validOnlineSession).toBe(true)
  tokens.clearTokens()
  expect(await tokens.tessaryTokenReceived(token), 'by somebody who has read it in a list of programs').toBe(false)
})

test('a link for another user, which any web page can open, never switches accounts without asking', async () => {
  const other = await cloud.signUpForLink({ email: 'eve@example.com', password: 'sheep over hedges' })
  await tokens.tessaryTokenReceived(appToken)
  // Opens the link, waits for the question and returns its options, so that the test can give the
  // answer by calling a callback itself.
  const ask = async () => {
    cloud.sendFromMain('auth-token-received', `orvelletessary://auth?token=${other}&`)
    await expect.poll(() => store.getState().modals.activeModal?.type).toBe('confirmation')
    const request = store.getState().modals.activeModal as {
      options: import('../../ui/modal/requests.ts').ConfirmationOptions
    }
    // Takes the question away again; otherwise the next call would find the old one and not wait
    // for its own.
    store.dispatch(hideModal())
    return request.options
  }
  // Here onConfirm and onClose both mean staying with the current account, and onCancel is the
  // answer that switches.
  for (const stay of ['onConfirm', 'onClose'] as const) (await ask())[stay]!()
  expect(tokens.getToken()).toBe(appToken)
  ;(await ask()).onCancel!()
  // Compares users and not tokens, because the token of the link is exchanged for another one
  // after the switch.
  await expect.poll(tokens.getUserId).toBe(userIdOf(other))
})

test('signing out from the menu leaves no token and leads to the sign-in', () => {
  tokens.setToken(appToken)
  cloud.sendFromMain('log-out')
  expect(tokens.getToken()).toBeNull()
  expect(routes).toEqual([['/auth-landing', { signedOut: true }]])
  // The same route follows when nobody has just signed out, but with signedOut false, the default
  // of signOut.
  store.dispatch(initiateAuthFlow())
  expect(routes[1]).toEqual(['/auth-landing', { signedOut: false }])
})

test('the user learns when a password cannot be reset', async () => {
  const { toastQueue } = await import('../../ui/toasts/toast.ts')
  store.dispatch(resetPassword({ email: anna.email }))
  await expect
    .poll(() => toastQueue.current().map(({ content }) => content))
    .toEqual([{ messageId: 'auth.resetPassword.toast.unavailable' }])
})
