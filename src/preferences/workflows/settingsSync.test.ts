/*
 * Checks the settings sync between a started test cloud and simulated machines. `start` loads the
 * program's modules afresh with a given storage, signs in with a token and waits for the first
 * pull; the object it returns changes settings and reads them from the store or the account.
 * Reusing a storage stands for a restart, and a new one for another machine. `start` replaces the
 * global storage and resets the modules, so starts must run one after another.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { startCloudForPage } from '../../clients/cloud/testing.ts'

let cloud: Awaited<ReturnType<typeof startCloudForPage>>
let tokens: { anna: string; ben: string }
/**
 * Counts on through the file, because the cloud and its accounts outlive a single test; a repeated
 * address would be signed up twice.
 */
let accounts = 0

beforeAll(async () => {
  cloud = await startCloudForPage()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
beforeEach(async () => {
  cloud.trouble({})
  vi.stubGlobal('localStorage', newMachine())
  const password = 'sheep over hedges'
  const signUp = (name: string) => cloud.signUp({ email: `${name}${accounts++}@example.com`, password })
  tokens = { anna: await signUp('anna'), ben: await signUp('ben') }
})
afterAll(() => cloud.end())

/** Starts the program on one machine with the given storage. */
async function start(token: string, storage: Storage = localStorage) {
  vi.stubGlobal('localStorage', storage)
  // Fresh modules give the sync an empty memory, as after a restart, so only the storage and the
  // account carry anything over. The imports must follow it to share one store.
  vi.resetModules()
  const { appStore } = await import('../../app/store.ts')
  const { authTokenStore } = await import('../../clients/signIn/tokens.ts')
  const { fetchUser } = await import('../../clients/signIn/account.ts')
  const { cloudApi } = await import('../../clients/cloud/api.ts')
  const { preferencesActions: actions } = await import('../state.ts')
  const { requestLogout } = await import('../../core/actions.ts')
  const select = await import('../select.ts')
  const { syncedPreferences } = await import('../synced.ts')
  const { settingsSyncWorkflow } = await import('./settingsSync.ts')
  authTokenStore.setToken(token)
  // Must run before the first pull, whose answer it listens for.
  settingsSyncWorkflow(appStore, syncedPreferences)
  const pull = () => fetchUser(appStore.dispatch)
  await pull()
  return {
    actions,
    pull,
    dispatch: appStore.dispatch,
    signIn: (other: string) => authTokenStore.setToken(other),
    signOut: () => appStore.dispatch(requestLogout()),
    renames: () => select.selectRenameFilesOnIngest(appStore.getState()),
    formula: () => select.selectFilenameFormula(appStore.getState()).map(({ type }) => type),
    stored: async () => (await cloudApi.getLoggedInUser()).data!.data.attributes.preferences,
    store: (settings: Record<string, unknown>) => cloudApi.patchUserPreferences(authTokenStore.getUserId()!, settings),
  }
}
const newMachine = () => new (localStorage.constructor as new () => Storage)()

test('settings reach the next machine; those that other versions keep in the account stay there', async () => {
  const first = await start(tokens.anna)
  await first.store({ 'schema-version': 1, 'of-a-later-version': { kept: true }, hasSeenOnboarding: true })
  first.dispatch(first.actions.setRenameFiles(true))
  first.dispatch(first.actions.setFilenameFormula([{ key: 'a', type: 'YYYY' }]))
  await expect.poll(first.stored).toMatchObject({
    schemaVersion: 1,
    ofALaterVersion: { kept: true },
    hasSeenOnboarding: true,
    ingestRenameFiles: true,
    ingestRenameFilesFormula: [{ type: 'YYYY' }],
  })
  // An empty storage leaves the account as the only source of these values.
  const second = await start(tokens.anna, newMachine())
  expect([second.renames(), second.formula()]).toEqual([true, ['YYYY']])
})

test('a change made while the cloud is away is neither undone by the next start nor lost', async () => {
  const offline = await start(tokens.anna)
  await offline.store({ schemaVersion: 1, ingestRenameFiles: false })
  cloud.trouble({ unreachable: true })
  offline.dispatch(offline.actions.setRenameFiles(true))
  const { localStorage: storage } = globalThis
  cloud.trouble({})
  // The same storage still lists the change as waiting, so it wins over the false that the account
  // returns.
  const next = await start(tokens.anna, storage)
  expect(next.renames()).toBe(true)
  await expect.poll(next.stored).toMatchObject({ ingestRenameFiles: true })
  await next.pull()
  expect(next.renames()).toBe(true)
})

test('a change made while the cloud is in trouble is sent once it answers again', async () => {
  const page = await start(tokens.anna)
  cloud.trouble({ unreachable: true })
  // Must precede the change, so that its pause runs on the fake clock. Other timing functions stay
  // real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  page.dispatch(page.actions.setRenameFiles(true))
  vi.advanceTimersByTime(1000)
  // Waits for the failed request to end and set its retry; advancing the clock earlier would miss
  // it.
  await expect.poll(() => vi.getTimerCount()).toBeGreaterThan(0)
  cloud.trouble({})
  // The first retry comes after twice the 10,000 ms of the first pause.
  vi.advanceTimersByTime(20_000)
  vi.useRealTimers()
  await expect.poll(page.stored).toMatchObject({ ingestRenameFiles: true })
})

test.each(['signs out', 'is replaced by a link'])(
  'another user neither gets nor overwrites settings when one %s',
  async how => {
    const page = await start(tokens.anna)
    page.dispatch(page.actions.setRenameFiles(true))
    await expect.poll(page.stored).toMatchObject({ ingestRenameFiles: true })
    if (how === 'signs out') page.signOut()
    // Without a sign-out the store still holds the first user's settings, and the pull must first
    // put the standards back.
    page.signIn(tokens.ben)
    await page.pull()
    expect(page.renames()).toBe(false)
    page.dispatch(page.actions.setDontIncludeDuplicates(true))
    await expect.poll(page.stored).toMatchObject({ ingestNoDuplicates: true, ingestRenameFiles: false })
    page.signIn(tokens.anna)
    expect(await page.stored()).toMatchObject({ ingestRenameFiles: true, ingestNoDuplicates: false })
  },
)

test('settings that a later version describes differently change nothing here', async () => {
  const page = await start(tokens.anna)
  // True differs from the value of a new store, so the test would notice if it were applied.
  await page.store({ schemaVersion: 2, ingestRenameFiles: true })
  await page.pull()
  expect(page.renames()).toBe(false)
})
