/*
 * Runs the token store and the cloud API against a test cloud, whose delays, refusals and outages
 * each test sets with `cloud.trouble`. The store, the response cache and localStorage are shared
 * by all tests, so each test starts by signing Anna in and ends by clearing the tokens.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { startCloudForPage } from '../cloud/testing.ts'

const anna = { email: 'anna@example.com', password: 'sheep over hedges' }
let cloud: Awaited<ReturnType<typeof startCloudForPage>>
let authTokenStore: typeof import('./tokens.ts')['authTokenStore']
let cloudApi: typeof import('../cloud/api.ts')['cloudApi']
let cache: typeof import('../cloud/cache.ts')
let appToken: string

beforeAll(async () => {
  // tokens.ts creates its store and registers it as the session while it is being loaded, so the
  // modules are imported only once the cloud is up.
  cloud = await startCloudForPage()
  ;({ authTokenStore } = await import('./tokens.ts'))
  ;({ cloudApi } = await import('../cloud/api.ts'))
  cache = await import('../cloud/cache.ts')
  appToken = await cloud.signUp(anna)
})
beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {}) // there is no engine to tell
  // Ends the trouble of the test before, because the sign-in on the next lines needs proper
  // answers.
  cloud.trouble({})
  expect(await authTokenStore.tessaryTokenReceived(appToken)).toBe(true)
})
afterEach(() => {
  vi.restoreAllMocks()
  authTokenStore.clearTokens()
})
afterAll(() => cloud.end())

/** Records all requests to the cloud from now on. */
function watchRequests(): string[] {
  const asked: string[] = []
  // Taken before the spy replaces it. Calling `globalThis.fetch` inside the mock would call the
  // mock again without end.
  const real = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation((address, request) => {
    asked.push(`${request?.method} ${new URL(String(address)).pathname.replace('/api', '')}`)
    return real(address, request)
  })
  return asked
}
/**
 * Only the middle part matters to readClaims, so the other two are just 'x'. `iat` is in seconds:
 * 29 days ago is 2,505,600 s before now.
 */
const tokenFrom = (daysAgo: number, claims = {}) =>
  `x.${btoa(JSON.stringify({ iat: Date.now() / 1000 - daysAgo * 86400, ...claims }))}.x`

test('an expired token is renewed once for all waiting requests, and each is sent again', async () => {
  // The cloud has not issued this token and refuses it, which sets off the renewal.
  authTokenStore.setToken(tokenFrom(0))
  const asked = watchRequests()
  const answers = await Promise.all([cloudApi.getAccounts(), cloudApi.getLoggedInUser(), cloudApi.getLoggedInUser()])
  expect(answers.map(({ error }) => error)).toEqual([undefined, undefined, undefined])
  expect(asked.filter(request => request === 'POST /log-in')).toHaveLength(1)
  // Two calls, each sent once before and once after the renewal, make 4.
  expect(asked.filter(request => request === 'GET /user')).toHaveLength(4)
})

test('a renewal ends when the cloud refuses the new tokens too: nothing waits for ever', async () => {
  authTokenStore.setToken(tokenFrom(0))
  // The token set above has no `sub`, so the user id is null and the renewed app token is stored
  // before it is swapped for a web token. Only the swap gets the 401, so the renewal fails but
  // leaves a valid app token behind.
  cloud.trouble({ status: { getWebToken: 401 } })
  expect(await authTokenStore.refreshTokens()).toBe(false)
  expect((await cloudApi.getAccounts()).data).toBeTruthy() // the new app token is valid
})

test('signing out wins over a running renewal', async () => {
  // The delay keeps the renewal waiting while the tokens are cleared. Its answer then finds
  // another refresh token than it started with, null, and is dropped.
  cloud.trouble({ delayMs: 30 })
  const renewal = authTokenStore.refreshTokens()
  authTokenStore.clearTokens()
  expect(await renewal).toBe(false)
  expect([authTokenStore.getToken(), authTokenStore.getRefreshToken()]).toEqual([null, null])
})

test('an answer that comes after the sign-out is neither used nor kept', async () => {
  cloud.trouble({ delayMs: 30 })
  const late = cloudApi.getLoggedInUser()
  authTokenStore.clearTokens()
  // Emptied here so that anything found under '/user' below could only come from the late answer.
  cache.clearCloudResponseCache()
  expect((await late).error).toEqual({ data: 'SIGNED_OUT' })
  expect(cache.cloudResponseCache.read('/user')).toBeUndefined()
})

test('a link with the token of another user changes nothing until the cloud has accepted it', async () => {
  const former = [authTokenStore.getToken(), authTokenStore.getRefreshToken()]
  expect(await authTokenStore.tessaryTokenReceived(tokenFrom(0, { sub: 'User:eve' }))).toBe(false)
  expect([authTokenStore.getToken(), authTokenStore.getRefreshToken()]).toEqual(former)
  const token = await cloud.signUp({ ...anna, email: 'ben@example.com' })
  expect(await authTokenStore.tessaryTokenReceived(token)).toBe(true)
  expect((await cloudApi.getLoggedInUser()).data?.data.attributes.email).toBe('ben@example.com')
})

test('tokens survive a restart without being readable on the disk; readable ones of earlier versions get encrypted', async () => {
  const kept = () => localStorage.getItem('auth:token:tessary')
  // Polls because setToken does not wait for the encryption. `protect` yields base64 in these
  // tests.
  await expect.poll(kept).toBe(`protected:${btoa(appToken)}`)
  localStorage.setItem('auth:token:refresh', 'readable')
  await authTokenStore.load()
  expect([authTokenStore.getToken(), authTokenStore.getRefreshToken()]).toEqual([appToken, 'readable'])
  expect(localStorage.getItem('auth:token:refresh')).toBe(`protected:${btoa('readable')}`)
  authTokenStore.clearTokens()
  expect(kept()).toBeNull()
})

// The limit is 30 days: an age of 29 leaves one day, and 31 is one day over. A broken token has no
// `iat`, which then counts as 0, long past.
test.each([
  ['issued 29 days ago', tokenFrom(29), true],
  ['issued 31 days ago', tokenFrom(31), false],
  ['broken', 'x', false],
])('a token %s: may its user work offline?', (_, token, expected) => {
  authTokenStore.setToken(token)
  expect(authTokenStore.validOfflineSession).toBe(expected)
})

// The margin is 60 s, so 61 leaves one second for the test itself to run.
test.each([
  ['good for 61 s', 61, false],
  ['good for 59 s', 59, true],
])('a web token %s: is it stale?', (_, seconds, expected) => {
  authTokenStore.setWebToken(tokenFrom(0, { exp: Date.now() / 1000 + seconds }))
  expect(authTokenStore.isWebTokenStale()).toBe(expected)
})

test('each visit to the account pages uses a web token of its own', async () => {
  // This leaves '' as the web token, which counts as stale while there is a refresh token, so the
  // next line renews.
  const former = authTokenStore.takeWebToken()
  expect(await authTokenStore.getValidWebToken()).toBeTruthy()
  expect(authTokenStore.getWebToken()).not.toBe(former)
})

test('without a network the account comes from the last answer, until the user signs out', async () => {
  // Other tests have asked for the accounts too. Without this, their answer could stand in where
  // OFFLINE is expected below.
  cache.clearCloudResponseCache()
  const { data: user } = await cloudApi.getLoggedInUser()
  cloud.trouble({ unreachable: true })
  expect((await cloudApi.getLoggedInUser()).data).toEqual(user)
  expect((await cloudApi.getAccounts()).error).toEqual({ status: 503, data: 'OFFLINE' }) // never asked before
  expect((await cloudApi.patchUserPreferences(user!.data.id, {})).error?.data).toBe('OFFLINE')
  cloud.trouble({ status: { getUser: 503 } })
  expect((await cloudApi.getLoggedInUser()).data).toEqual(user)
  cloud.trouble({ status: { getUser: 401, logIn: 503 } }) // the token is too old, and cannot be renewed now
  expect((await cloudApi.getLoggedInUser()).data).toEqual(user)
  // Unlike an outage, a 404 is a real answer, so it is passed on although an earlier one is kept.
  cloud.trouble({ status: { getUser: 404 } })
  expect((await cloudApi.getLoggedInUser()).error?.status).toBe(404)
  cloud.trouble({ unreachable: true })
  cache.clearCloudResponseCache()
  expect((await cloudApi.getLoggedInUser()).error?.data).toBe('OFFLINE')
})

test('a failed sign-in is logged with the address, without the password', async () => {
  vi.stubEnv('DEV', false)
  await cloudApi.login({ ...anna, password: 'very secret' })
  const [line] = cloud.log.slice(-1)
  expect(JSON.stringify(line)).toContain(anna.email)
  expect(JSON.stringify(line)).not.toContain('very secret')
})
