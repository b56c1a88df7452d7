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
  const ask = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, options) => {
    const isForEngine = String(address).startsWith('http://localhost')
    return isForEngine ? Response.json({ data: engine.projects }, { status: engine.status }) : ask(address, options)
  })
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
    if (appHistory.getSnapshot().pathname === '/error-page') Object.assign(appHistory, begin) // as a new page would
    appHistory.replace('/startup')
    await workflow(appStore)
    const { pathname: path, state } = appHistory.getSnapshot()
    return { path, state }
  }
  where = () => appHistory.getSnapshot().pathname
  start = leadsTo(bootstrapWorkflow)
  open = leadsTo(signInGate)
  run = leadsTo(startupWorkflow)
  crash = leadsTo(async () => cloud.hear('quorrin-crashed', { retryCount: 5 }))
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

test.each([
  ['all is well', {}, 200, home],
  ['the engine does not list its projects', {}, 500, error('ERR02')],
  ['the cloud does not describe the account', { status: { getAccounts: 500 } }, 200, error('ERR103')],
  ['the cloud does not know the user any more', { status: { getUser: 401, logIn: 401 } }, 200, signIn],
])('after a sign-in, when %s', async (_, trouble, status, expected) => {
  engine.status = status
  cloud.trouble(trouble)
  expect(await start()).toEqual(expected)
})

test('who was here before never waits for the cloud, and is still signed out when it says so', async () => {
  await start()
  cloud.trouble({ delayMs: 300, status: { getUser: 401, logIn: 401 } })
  expect(await start()).toEqual(home)
  await expect.poll(() => tokens.getToken()).toBeNull()
})

test('whoever signs out while the start is under way stays signed out', async () => {
  cloud.trouble({ delayMs: 50 })
  const started = start()
  cloud.hear('log-out')
  expect(await started).toEqual(signIn)
})

test('who has no shoots yet begins the first', async () => {
  engine.projects = []
  expect(await start()).toEqual({ path: '/project/new/source', state: { creatingFirstProject: true } })
})

const issued = (daysAgo: number) => {
  const claims = { sub: 'User:1', iat: Date.now() / 1000 - daysAgo * 86_400 }
  return `x.${btoa(JSON.stringify(claims))}.x`
}

test.each([
  ['nobody signed in', () => tokens.clearTokens(), '/auth-landing'],
  ['somebody signed in', () => {}, '/projects'],
  ['no network, and somebody signed in lately', () => networkStatus.setNetworkOffline(), '/projects'],
  [
    'no network, and a sign-in of last month',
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

test('a fault in the start leads to the error page', async () => {
  engine.projects = [null]
  expect(await run()).toEqual(error('ERR103'))
})

test('an engine that is given up leads to the error page, and from there only a new start goes on', async () => {
  const { appStore } = await import('../store.ts')
  const { selectActiveModal, showModal } = await import('../../ui/modal/state.ts')
  appStore.dispatch(showModal({ type: 'zen-mode' }))
  expect(await crash()).toEqual(error('ERR105'))
  expect(selectActiveModal(appStore.getState()), 'nothing lies over it').toBeUndefined()
  const { appHistory } = await import('../../core/appHistory.ts')
  appHistory.push('/projects')
  expect(where()).toBe('/error-page')
})

test('a version that was withdrawn ends at its page, also for whoever was here before', async () => {
  await start()
  cloud.trouble({ deprecatedVersion: true, delayMs: 50 })
  expect(await start()).toEqual(home)
  await expect.poll(where).toBe('/deprecated-version')
  expect((await crash()).path).toBe('/deprecated-version')
})
