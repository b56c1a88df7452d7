/*
 * Runs the updater against a fake update client, fake timers and settings in memory, and judges it
 * by the messages that it sends to the page. A call of start plays a new run of the program: it
 * loads the modules afresh, so that the updater's module variables begin anew, and records the
 * messages in told, which modals, topics and toasts filter. The settings are kept from one start
 * to the next, as they would be between real runs.
 */
import { EventEmitter } from 'node:events'
import { beforeEach, expect, test, vi } from 'vitest'
import type { AppWindow } from '../../../platform/runtime/types.ts'

/**
 * The fakes read this object when they are called, so a test can change the offer or the install
 * in the middle of a run.
 */
const client = vi.hoisted(() => ({}) as { offered: string; isPutAside?: boolean; install: () => Promise<void> })
const settings = vi.hoisted(() => new Map())
vi.mock('../support/log.ts', () => ({ log: { info() {}, warn() {}, error() {}, debug() {} } }))
vi.mock('../cloud.ts', () => ({
  connectCloud: async () => ({ updatesUrl: 'https://updates', appConfigUrl: 'none:' }),
  findUpdateKey: async () => '',
}))
vi.mock('node:fs/promises', async original => ({ ...(await original<object>()), readFile: async () => '' }))
vi.mock('../settings.ts', () => ({
  readSetting: (key: string) => settings.get(key),
  writeSetting: async (key: string, value: unknown) => void settings.set(key, value),
  settingsFile: () => '/none',
}))
vi.mock('./updateClient.ts', () => ({
  updateClient: Object.assign(new EventEmitter(), {
    async checkForUpdates(this: EventEmitter) {
      // Returns without an event, as the real client does for a version that was put aside.
      if (client.isPutAside) return { version: client.offered, isPutAside: true }
      this.emit('update-available', { version: client.offered })
      return { version: client.offered }
    },
    // Does nothing, so a download ends only when a test emits its event.
    async downloadUpdate() {},
    quitAndInstall: () => client.install(),
  }),
}))

const HOURS = 3_600_000
const told: [channel: string, ...args: unknown[]][] = []
const modals = () => told.filter(([channel]) => channel === 'tessary-update-ready').map(([, ...args]) => args)
/**
 * Messages without a topic add an empty list, which flatMap drops.
 */
const topics = () => told.flatMap(([, event]) => (event as { topic?: string })?.topic ?? [])
const toasts = () => told.filter(([channel]) => channel === 'show-toast').map(([, id]) => id)
/** Starts the updater of a new run and waits for its first check. */
async function start(offered = '9.0.0', { isPageReady = true } = {}) {
  // Must precede the imports below, so that they share their instances with the fresh updater.
  vi.resetModules()
  told.length = 0
  client.offered = offered
  // Undoes a failing install of an earlier test. isPutAside is not reset here, so the test that
  // sets it also clears it.
  client.install = async () => {}
  const { store } = await import('../store.ts')
  const send = (...message: [string]) => told.push(message)
  store.setMainWindow({ send, focused: true } as Partial<AppWindow> as AppWindow)
  const { updateClient } = await import('./updateClient.ts')
  const { receiveMessage } = await import('../messages.ts')
  const updates = await import('./updates.ts')
  // Comes after the import of the updater, which starts to listen for this message while it loads.
  if (isPageReady) receiveMessage('analytics-ready', [])
  const initialized = updates.initializeAutoUpdater()
  // Uses up the updater's whole patience for the page. With fake timers, the initialization would
  // otherwise never end.
  if (!isPageReady) await vi.advanceTimersByTimeAsync(30_000)
  await initialized
  // Initialization does not wait for the first check, so this lets it finish.
  await vi.advanceTimersByTimeAsync(0)
  const arrive = async () => {
    updateClient.emit('update-downloaded', { version: offered })
    // The updater asks five seconds after a download, so its timer is just due.
    await vi.advanceTimersByTimeAsync(5000)
  }
  const say = async (channel: string, ...args: unknown[]) => {
    receiveMessage(channel, args)
    // One millisecond is enough to run an install, which is put off with setImmediate.
    await vi.advanceTimersByTimeAsync(1)
  }
  return { ...updates, client: updateClient, arrive, say }
}
beforeEach(() => {
  vi.useFakeTimers()
  // Vitest calls the returned function after the test.
  return () => vi.useRealTimers()
})

test('a requested update is offered as soon as it is ready, while the one found at startup waits during culling', async () => {
  const { arrive, checkForUpdates } = await start()
  expect(toasts()).toEqual(['toast.autoUpdate.downloading'])
  await arrive()
  expect(modals()).toEqual([])
  await checkForUpdates({ notify: true, waitForInactive: false, isAsked: true })
  // The values are whether the question was deferred before and how many times it has been shown.
  expect(modals()).toEqual([[false, 1]])
})

test('a page that never got ready is not asked, and the update that may fix it is installed', async () => {
  const { arrive } = await start('9.0.0', { isPageReady: false })
  // No modal timer is involved: without a ready page, the finished download leads straight to the
  // install.
  await arrive()
  expect(topics()).toContain('auto_update_install_attempted')
  expect(modals()).toEqual([])
})

test('a later check waits until the user is away', async () => {
  const { client: updater, arrive, say } = await start('1.0.0')
  expect(toasts()).toEqual(['toast.autoUpdate.latestVersion'])
  client.offered = '9.0.0'
  // One check period, after which the silent check finds the new offer.
  await vi.advanceTimersByTimeAsync(600_000)
  expect(updater.listenerCount('update-downloaded'), 'only the latest check listens').toBe(1)
  await arrive()
  expect(modals()).toEqual([])
  await say('set-app-active-state', { appState: 'inactive' })
  expect(modals()).toEqual([[false, 1]])
})

test('"later" means in eight hours, and checks continue after a failed install', async () => {
  const { arrive, say } = await start()
  await say('set-app-active-state', { appState: 'inactive' })
  await arrive()
  await say('deferrer-update')
  // Being away again changes nothing while the question is deferred, so the count stays at one.
  await say('set-app-active-state', { appState: 'inactive' })
  expect(modals()).toHaveLength(1)
  await say('set-app-active-state', { appState: 'active' })
  await vi.advanceTimersByTimeAsync(8 * HOURS)
  expect(modals(), 'photographs are being culled').toHaveLength(1)
  // The eight hours ended while the user was active, so the question waits for this message. It is
  // the second one, and follows a deferral.
  await say('set-app-active-state', { appState: 'inactive' })
  expect(modals().slice(1)).toEqual([[true, 2]])

  await say('deferrer-update')
  client.install = () => Promise.reject(new Error('The disk is full'))
  await say('restart-and-install-update')
  expect(topics().at(-1)).toBe('auto_update_install_failed')
  // The failed install has cleared both the deferral and the state, so the next periodic check
  // starts a download again.
  await vi.advanceTimersByTimeAsync(600_000)
  expect(topics().at(-1)).toBe('auto_update_download_started')
})

test('two requests start one install, and another can start if the program keeps running', async () => {
  const { arrive, say } = await start()
  await arrive()
  await say('restart-and-install-update')
  await say('restart-and-install-update')
  const attempts = () => topics().filter(topic => topic === 'auto_update_install_attempted')
  expect(attempts()).toHaveLength(1)
  // After these 15 seconds the updater concludes that the program did not quit, and accepts a new
  // request.
  await vi.advanceTimersByTimeAsync(15_000)
  expect(topics().at(-1)).toBe('auto_update_still_running_after_install')
  await say('restart-and-install-update')
  expect(attempts()).toHaveLength(2)
})

test('whoever asked is told about a failure, and only another version or another request tries again', async () => {
  const { client: updater, checkForUpdates } = await start()
  updater.emit('error', new Error('damaged'))
  expect(toasts().at(-1)).toBe('toast.autoUpdate.failed')
  await vi.advanceTimersByTimeAsync(600_000)
  updater.emit('error', new Error('damaged'))
  // The second error belongs to a periodic check, which does not notify.
  expect(toasts().filter(toast => toast === 'toast.autoUpdate.failed')).toHaveLength(1)
  const downloads = () => topics().filter(topic => topic === 'auto_update_download_started').length
  expect(downloads()).toBe(1)
  client.offered = '9.0.1'
  await vi.advanceTimersByTimeAsync(600_000)
  expect(downloads()).toBe(2)
  updater.emit('error', new Error('damaged'))
  // 9.0.1 has just failed, and is downloaded again only because the user asks.
  await checkForUpdates({ notify: true, waitForInactive: false, isAsked: true })
  expect(downloads()).toBe(3)
})

test('an update that failed to start is reported once, and again to whoever asks', async () => {
  client.isPutAside = true
  await start()
  expect(toasts()).toEqual(['toast.autoUpdate.failed'])
  // The version was stored in the settings by the first start, so the second stays silent.
  const { checkForUpdates } = await start()
  expect(toasts()).toEqual([])
  await checkForUpdates({ notify: true, isAsked: true })
  expect(toasts()).toEqual(['toast.autoUpdate.failed'])
  client.isPutAside = false
})

test('compares versions, chooses feeds and checks systems', async () => {
  const { isUpdateNewer, getUpdateUrl, areUpdatesSupportedForOSVersion } = await import('./updates.ts')
  expect(isUpdateNewer('2.7.0-beta.1', '2.7.0')).toBe(false)
  expect(isUpdateNewer('2.10.0', '2.9.0')).toBe(true)
  // "nightly" is no semantic version, so being different is enough.
  expect(isUpdateNewer('nightly', '2.7.0')).toBe(true)

  const servers = { production: 'P', staging: 'S', releaseCandidate: 'R', prototype: 'X' }
  expect(
    ['com.orvelle.tessary', 'com.orvelle.tessary.INTERNAL', 'com.orvelle.tessary.ixp', 'My second one'].map(name =>
      getUpdateUrl(name, servers),
    ),
  ).toEqual(['P/tessary', 'S/tessary', 'R/tessary', 'P/tessary'])
  const prototype = 'com.orvelle.tessary.prototype.map'
  expect(getUpdateUrl(prototype, servers)).toBe(`X/${prototype}`)
  expect(getUpdateUrl(`${prototype}.internal`, servers)).toBe(`S/${prototype}.internal`)

  const needs = async () => ({ windowsMinVersion: '99' })
  // The minimum is not applied to Windows, not even 99. A failed request counts as no minimum.
  expect(await areUpdatesSupportedForOSVersion('windows', needs)).toEqual([true, undefined])
  expect(await areUpdatesSupportedForOSVersion('windows', () => Promise.reject())).toEqual([true, undefined])
})
