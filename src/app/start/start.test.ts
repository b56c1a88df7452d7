/*
 * Runs the start against a test cloud and an engine faked inside `fetch`, and checks which route
 * it ends on. The modules are loaded once, so the store, the history and the network status carry
 * over from test to test. `beforeEach` renews the cloud's troubles, the tokens and the engine's
 * answers, but not the history. `start`, `open`, `run` and `crash` each send the history to
 * `/startup`, run one workflow, and return the route and its state.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { startCloudForPage } from '../../clients/cloud/testing.ts'

let cloud: Awaited<ReturnType<typeof startCloudForPage>>
let appToken: string
let tokens: typeof import('../../clients/signIn/tokens.ts')['authTokenStore']
let networkStatus: typeof import('../../clients/cloud/networkStatus.ts')['networkStatus']
let start: () => Promise<{ path: string; state: unknown }>
let open: typeof start
let crash: typeof start
let run: typeof start
let where: () => string
let engine: { status: number; projects: unknown[] }
const project = { type: 'project', id: 'p', attributes: { name: 'Wedding', path: '/shoots/wedding', status: 63 } }

beforeAll(async () => {
  cloud = await startCloudForPage()
  appToken = await cloud.signUp({ email: 'anna@example.com', password: 'sheep over hedges' })
  // Kept before the spy takes its place, so that requests to other addresses than the engine's
  // still reach it. Calling the global `fetch` from inside the spy would recurse without end.
  const ask = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, options) => {
    const isForEngine = String(address).startsWith('http://localhost')
    return isForEngine ? Response.json({ data: engine.projects }, { status: engine.status }) : ask(address, options)
  })
  // Loaded only after the cloud has started and `fetch` is replaced, so that requests made while
  // loading meet both.
  tokens = (await import('../../clients/signIn/tokens.ts')).authTokenStore
  const { appStore } = await import('../store.ts')
  const { appHistory } = await import('../../core/appHistory.ts')
  networkStatus = (await import('../../clients/cloud/networkStatus.ts')).networkStatus
  const { authWorkflow } = await import('../../clients/signIn/workflows.ts')
  const { bootstrapWorkflow } = await import('./bootstrap.ts')
  const { listenForQuorrinCrash } = await import('./failures.ts')
  const { routingWorkflow } = await import('../workflows/routing.ts')
  const { signInGate, startupWorkflow } = await import('./startup.ts')
  const begin = { entries: [appHistory.getSnapshot()], at: 0 }
  const leadsTo = (workflow: typeof signInGate) => async () => {
    // The error page is final, so `replace` alone could not leave it. Copying the first entry back
    // lets the next test start.
    if (appHistory.getSnapshot().pathname === '/error-page') Object.assign(appHistory, begin) // as a new page would do
    appHistory.replace('/startup')
    await workflow(appStore)
    const { pathname: path, state } = appHistory.getSnapshot()
    return { path, state }
  }
  where = () => appHistory.getSnapshot().pathname
  start = leadsTo(bootstrapWorkflow)
  open = leadsTo(signInGate)
  run = leadsTo(startupWorkflow)
  crash = leadsTo(async () => cloud.sendFromMain('quorrin-crashed', { retryCount: 5 }))
  const { projectTabsWorkflow } = await import('../../home/tabs/workflow.ts')
  projectTabsWorkflow(appStore)
  authWorkflow(appStore, appHistory.replace)
  listenForQuorrinCrash(appStore)
  routingWorkflow(appStore)
})
beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  cloud.trouble({})
  tokens.clearTokens()
  engine = { status: 200, projects: [project] }
  await tokens.tessaryTokenReceived(appToken)
})
afterAll(() => cloud.end())

const error = (errorCode: string) => ({ path: '/error-page', state: { errorCode } })
const signIn = { path: '/auth-landing', state: { signedOut: true } }
const home = { path: '/projects', state: undefined }

// Failures whose address contains `/projects` give ERR02 and others ERR103, but a 401 leads to the
// sign-in whatever its address.
test.each([
  ['everything works', {}, 200, home],
  ['the engine cannot list its projects', {}, 500, error('ERR02')],
  ['the cloud cannot return the account', { status: { getAccounts: 500 } }, 200, error('ERR103')],
  ['the cloud no longer knows the user', { status: { getUser: 401, logIn: 401 } }, 200, signIn],
])('after signing in, when %s', async (_, trouble, status, expected) => {
  engine.status = status
  cloud.trouble(trouble)
  expect(await start()).toEqual(expected)
})

test('a known user does not wait for the cloud, but is signed out if the cloud says so', async () => {
  // The first start makes the account known for the second. That one reaches home while the 401 is
  // still 300 ms away, so the sign-out has to be polled for.
  await start()
  cloud.trouble({ delayMs: 300, status: { getUser: 401, logIn: 401 } })
  expect(await start()).toEqual(home)
  await expect.poll(() => tokens.getToken()).toBeNull()
})

test('a user who signs out during the start stays signed out', async () => {
  cloud.trouble({ delayMs: 50 })
  // Not awaited, so that the sign-out falls while the cloud's delayed answers are outstanding.
  // `bootstrapWorkflow` then has to notice that its session is over, and open nothing.
  const started = start()
  cloud.sendFromMain('log-out')
  expect(await started).toEqual(signIn)
})

test('a user without shoots creates the first one', async () => {
  engine.projects = []
  expect(await start()).toEqual({ path: '/project/new/source', state: { creatingFirstProject: true } })
})

const issued = (daysAgo: number) => {
  // `iat` counts seconds, so `issued(31)` lies 31 × 86,400 = 2,678,400 seconds back.
  const claims = { sub: 'User:1', iat: Date.now() / 1000 - daysAgo * 86_400 }
  return `x.${btoa(JSON.stringify(claims))}.x`
}

test.each([
  ['nobody signed in', () => tokens.clearTokens(), '/auth-landing'],
  ['a signed-in user', () => {}, '/projects'],
  ['no network and a recent sign-in', () => networkStatus.setNetworkOffline(), '/projects'],
  [
    'no network and a sign-in from last month',
    () => {
      networkStatus.setNetworkOffline()
      tokens.setToken(issued(31))
    },
    '/auth-no-internet',
  ],
])('a start with %s', async (_, prepare, expected) => {
  prepare()
  expect((await open()).path).toBe(expected)
  networkStatus.setNetworkOnline()
})

test('an error during the start leads to the error page', async () => {
  // The null entry makes the start throw instead of returning a failure, so the code comes from
  // `showErrorPageOnFailure`, not from `handleStartupApiError`.
  engine.projects = [null]
  expect(await run()).toEqual(error('ERR103'))
})

test('an engine that keeps crashing leads to the error page, which only a restart can leave', async () => {
  const { appStore } = await import('../store.ts')
  const { selectActiveModal, showModal } = await import('../../ui/modal/state.ts')
  appStore.dispatch(showModal({ type: 'zen-mode' }))
  expect(await crash()).toEqual(error('ERR105'))
  expect(selectActiveModal(appStore.getState()), 'nothing lies over it').toBeUndefined()
  const { appHistory } = await import('../../core/appHistory.ts')
  appHistory.push('/projects')
  expect(where()).toBe('/error-page')
})

// Keep this test last: `leadsTo` resets the history from the error page only, so later tests would
// stay on `/deprecated-version`.
test('a deprecated version shows only its page, even to known users', async () => {
  await start()
  cloud.trouble({ deprecatedVersion: true, delayMs: 50 })
  expect(await start()).toEqual(home)
  await expect.poll(where).toBe('/deprecated-version')
  // Neither `/startup` nor the crash replaces this page once it is shown.
  expect((await crash()).path).toBe('/deprecated-version')
})
