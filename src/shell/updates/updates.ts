/*
 * Decides when to check for updates, download one, ask the user and install. A check makes itself
 * the listener of the shared update client, whose events start the download and move updaterState
 * from initial through downloading to downloaded; an error or an install sets it back. Messages
 * from the page tell whether the user is active, defer the question or request the install. The
 * state lives in module variables and is shared by these paths. The feed must be set before the
 * first check, and periodic checks rest while a download is under way, ready or deferred.
 */
import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'
import coerce from 'semver/functions/coerce.js'
import gt from 'semver/functions/gt.js'
import gte from 'semver/functions/gte.js'
import valid from 'semver/functions/valid.js'
import type { AppConfig } from '../../../platform/cloud/contract.ts'
import { UPGRADE_MAC } from '../addresses.ts'
import type { MainToPage } from '../channels.ts'
import { connectCloud, findUpdateKey } from '../cloud.ts'
import {
  applicationName,
  version as current_version,
  platform,
  TESSARY_APP_CONFIG_ENDPOINT,
  updateServers,
} from '../environment.ts'
import { mainMessages } from '../messages.ts'
import { getShipItStatePath } from '../paths.ts'
import { readSetting, settingsFile, writeSetting } from '../settings.ts'
import { store } from '../store.ts'
import { log } from '../support/log.ts'
import { updateClient } from './updateClient.ts'

const CHECK_PERIOD = 600_000
const READY_DELAY = 5000
/**
 * Eight hours, during which neither a periodic check nor an absence of the user brings the
 * question back.
 */
const DEFER_TIME = 28_800_000
/** Leaves time to send the last event of the run. */
const LAST_EVENT_MS = 200
/**
 * How long the program may keep running after a successful quitAndInstall before the install
 * counts as failed.
 */
const INSTALL_WATCHDOG = 15_000

type Trigger = 'download_complete' | 'already_downloaded' | 'app_inactive' | 'defer_timeout'

/**
 * A download starts only from "initial", and periodic checks run only in that state.
 */
let updaterState: 'initial' | 'downloading' | 'downloaded' = 'initial'
let updaterDeferred = false
let appState: 'active' | 'inactive' = 'active'
/**
 * Set from the request until the install fails or the watchdog finds the program still running.
 */
let isInstalling = false
let downloadAttemptCount = 0
let downloadErrorCount = 0
let modalShownCount = 0
/**
 * Cleared when a check begins and set once it finds a newer version. The analytics read it from
 * here.
 */
let targetVersion: string | undefined
/** A version that could not be downloaded, perhaps for lack of space. It is not retried before the next start. */
let failedVersion: string | undefined
/** Whether the user has chosen "Ask me later" before. */
let wasDeferred = false

let isPageReady = false
/**
 * Resolves when the page can receive messages. Updates wait for it only for a limited time, because a page that never
 * gets ready may need one most.
 */
const pageListens = new Promise<void>(resolve =>
  mainMessages.on('analytics-ready', () => {
    // The download handler has to know this at once, and the state of a promise cannot be read
    // synchronously.
    isPageReady = true
    resolve()
  }),
)
const PAGE_PATIENCE = 30_000

/** Called when the page has loaded for the first time, if updates are allowed. */
export async function initializeAutoUpdater(): Promise<void> {
  const { updatesUrl } = await connectCloud()
  // "2.7.0-beta.1" follows the beta feed, "2.7.0" the latest one.
  const channel = ['alpha', 'beta'].find(name => current_version.includes(name)) ?? 'latest'
  const url = getUpdateUrl(applicationName, { ...updateServers, production: updatesUrl })
  updateClient.feed = { url, channel, key: await findUpdateKey() }
  // The mark describes a single start, so it has to be read before this line clears it.
  await writeSetting('background-update-applied', undefined)
  // Registered before the wait below, so that activity reported meanwhile is not lost.
  registerAutoUpdaterIpc()
  // The timer is detached with unref, so it does not keep the program alive.
  await Promise.race([pageListens, new Promise(resolve => setTimeout(resolve, PAGE_PATIENCE).unref())])
  // waits for a pause, because the photographer is culling by the time the update is ready
  void checkForUpdates({ notify: true })
  setInterval(() => {
    if (!updaterDeferred && updaterState === 'initial' && store.getIsOnline()) void checkForUpdates()
  }, CHECK_PERIOD).unref()
}

/** Whether the last update was installed in the background. The window must then not take the focus. */
export function getDidBackgroundUpdateGetApplied(): boolean {
  return readSetting('background-update-applied') === true
}

export function getUpdateUrl(application: string, servers: typeof updateServers & { production: string }): string {
  const name = application.toLowerCase()
  if (name.startsWith('com.orvelle.tessary.prototype.'))
    return `${name.endsWith('.internal') ? servers.staging : servers.prototype}/${name}`
  // The keys are in lower case because the name was converted: "com.orvelle.tessary.INTERNAL"
  // finds the staging server. An unknown name falls back to production.
  const base = {
    'com.orvelle.tessary.internal': servers.staging,
    'com.orvelle.tessary.ixp': servers.releaseCandidate,
  }[name]
  return `${base ?? servers.production}/tessary`
}

export function isUpdateNewer(offered: string, running: string): boolean {
  // Semantic order puts 2.10.0 above 2.9.0, and 2.7.0-beta.1 below 2.7.0. If either side is no
  // semantic version, as with "nightly", a difference is enough, whichever is older.
  return valid(offered) && valid(running) ? gt(offered, running) : offered !== running
}

// ------------------------------------------------------------------------------------------ a check

/** `isAsked` means that the photographer has requested the check and gets an answer in any case. */
export async function checkForUpdates({ notify = false, waitForInactive = true, isAsked = false } = {}): Promise<void> {
  targetVersion = undefined
  log.info('[AutoUpdater] Checking for update', { notify, waitForInactive, updaterState, updaterDeferred, appState })
  // A function, not a value, because the user may have become active or inactive by the time the
  // download ends.
  const mayShow = () => !waitForInactive || appState === 'inactive'
  // Has to happen before the client checks, because the client emits "update-available" before its
  // method returns.
  followClient({ notify, isAsked }, mayShow)
  try {
    const [supported, checkFailed] = await areUpdatesSupportedForOSVersion()
    // Only a definite no stops the check. If the system could not be examined, the update goes on.
    if (supported === false && !checkFailed) {
      log.info('[AutoUpdater] Updates not supported on OS version.')
      const more = { url: UPGRADE_MAC, urlText: 'toast.link.learnMore' }
      if (notify) send('show-toast', 'toast.autoUpdate.unsupportedOsVersion', 'error', more)
      return
    }
    const result = await updateClient.checkForUpdates()
    // The download, if any, was already started by the listener, so what follows only informs the
    // user. There is no result after an error, which the listener has handled.
    if (!notify || !result) return
    if (result.isPutAside) {
      log.info('[AutoUpdater] This update did not start, and is put aside', { version: result.version })
      // A version put aside is reported once, even across starts, because its number is stored.
      // Whoever asks is told again.
      if (isAsked || readSetting('update-put-aside') !== result.version)
        send('show-toast', 'toast.autoUpdate.failed', 'error')
      return await writeSetting('update-put-aside', result.version)
    }
    if (!isUpdateNewer(result.version, current_version)) {
      track('auto_update_check_result', {
        result: 'up_to_date',
        current_version,
        updater_state: updaterState,
        ...downloads(),
      })
      return send('show-toast', 'toast.autoUpdate.latestVersion', 'success')
    }
    targetVersion = result.version
    log.info('[AutoUpdater] New version available', { targetVersion })
    // A download that this check started is still running here, so "downloaded" means an update
    // that was fetched earlier.
    if (updaterState === 'downloaded' && mayShow()) {
      log.info('[AutoUpdater] Update already downloaded, showing dialog')
      showUpdateReady('already_downloaded', updaterDeferred)
    } else send('show-toast', 'toast.autoUpdate.downloading', 'success', { values: { version: result.version } })
  } catch (error) {
    log.error('[AutoUpdater] Failed to fetch new update', error)
  }
}

/** Handles the client's events for the latest check only. */
function followClient({ notify, isAsked }: { notify: boolean; isAsked: boolean }, mayShow: () => boolean): void {
  // Without this, each check would add another set of listeners, and one event would be handled
  // several times. A download still running then reports to the newest check and follows its
  // notify and mayShow.
  updateClient.removeAllListeners()
  updateClient.on('update-available', ({ version }) => {
    // The client announces a version that differs from the running one, which can also be an older
    // one.
    if (!isUpdateNewer(version, current_version)) {
      const versions = { feedVersion: version, currentVersion: current_version }
      log.info('[AutoUpdater] Ignoring update-available - feed is not newer than the running version', versions)
      return
    }
    targetVersion = version
    log.info('[AutoUpdater] Update available', { targetVersion })
    const result = { result: 'update_available', updater_state: updaterState }
    track('auto_update_check_result', { ...result, ...versions(), ...downloads() })
    // A version that failed is tried again only on request, while another version gets its own
    // attempt.
    if (updaterState === 'initial' && (isAsked || version !== failedVersion)) startDownload()
  })
  updateClient.on('update-downloaded', () => {
    log.info('[AutoUpdater] Update downloaded', { targetVersion })
    track('auto_update_download_completed', { ...versions(), ...downloads() })
    send('clear-toast', 'updating-toast')
    updaterState = 'downloaded'
    // If the page never became ready, nobody can be asked. Only the next version can fix that.
    if (!isPageReady) return void installOnce()
    setTimeout(() => {
      // Activity is judged after the delay. If the user is active then, the message about becoming
      // inactive brings up the question later.
      if (store.getMainWindow() && mayShow()) showUpdateReady('download_complete')
    }, READY_DELAY).unref()
  })
  updateClient.on('download-progress', ({ percent }) => log.info(`[AutoUpdater] Download progress: ${percent}%`))
  updateClient.on('error', error => {
    downloadErrorCount++
    // Kept because the state is reset below, while the analytics report the state in which the
    // error occurred.
    const before = updaterState
    // An error outside a download, such as an unreachable feed, marks no version as failed.
    if (before === 'downloading') failedVersion = targetVersion
    updaterState = 'initial'
    updaterDeferred = false
    log.error('[AutoUpdater] Update error', error)
    trackError(error, before)
    if (notify) send('show-toast', 'toast.autoUpdate.failed', 'error')
  })
}

function startDownload(): void {
  downloadAttemptCount++
  log.info('[AutoUpdater] Starting download', { targetVersion, downloadAttemptCount })
  track('auto_update_download_started', { ...versions(), download_attempt_count: downloadAttemptCount })
  // Failures while fetching arrive as "error" events. This catch is for a rejected call, such as
  // one without an offer.
  updateClient.downloadUpdate().catch(error => {
    downloadErrorCount++
    log.error('[AutoUpdater] Download initiation failed', error)
    trackError(error, updaterState)
  })
  // Can follow the call because the client emits the end of a download only after its caller has
  // continued. An earlier "downloaded" would be overwritten here.
  updaterState = 'downloading'
}

/** Returns whether updates are supported, and true as the second value if that could not be checked. */
export async function areUpdatesSupportedForOSVersion(
  platformId: 'macOS' | 'windows' = platform,
  fetchAppConfig: () => Promise<AppConfig> = readAppConfig,
): Promise<[supported: boolean | undefined, checkFailed: true | undefined]> {
  try {
    // A failed request becomes an empty configuration, which means no minimum and allows updates.
    // The outer catch is left for other failures, such as an unreadable macOS version.
    const minOSVersions = await fetchAppConfig().catch((): AppConfig => ({}))
    // Completes short versions, so "12" becomes 12.0.0, and gives null if there is no value.
    const minOSVersion = coerce(minOSVersions[`${platformId}MinVersion`])
    const osVersion = platformId === 'macOS' ? await readMacVersion() : undefined
    log.info(
      `Fetched minOSVersions: ${JSON.stringify(minOSVersions)}. Parsed minOSVersion: ${minOSVersion}. Detected OS version: ${osVersion}`,
    )
    if (!minOSVersion) {
      log.info(`No usable min-version defined for ${platformId}. Allowing updates.`)
      return [true, undefined]
    }
    // Windows passes with any minimum. On macOS the minimum itself is enough: with "12", system
    // 12.0 passes and 11.7 does not.
    return [platformId === 'windows' || gte(coerce(osVersion)!, minOSVersion), undefined]
  } catch (error) {
    log.error(`Error checking that updates are supported: ${error}`)
    return [undefined, true]
  }
}

async function readAppConfig(): Promise<AppConfig> {
  const address = TESSARY_APP_CONFIG_ENDPOINT ?? (await connectCloud()).appConfigUrl
  const response = await fetch(address, { signal: AbortSignal.timeout(30_000) })
  return (await response.json()) as AppConfig
}

/** Some programs are told version 10.16 when the system is version 11. */
async function readMacVersion(): Promise<string> {
  const file = await readFile('/System/Library/CoreServices/SystemVersion.plist', 'utf8')
  const found = /<key>ProductVersion<\/key>\s*<string>([\d.]+)</.exec(file)?.[1]
  if (!found) throw new Error('The version of macOS is unknown')
  // "10.16" becomes "11" and so meets a minimum of 11, while "10.15.7" stays as it is.
  return found.startsWith('10.16') ? '11' : found
}

// ------------------------------------------------------------------------------------------ asking and installing

function showUpdateReady(trigger: Trigger, deferred?: boolean): void {
  // Counted before the message is sent, so the page receives 1 for the first question.
  modalShownCount++
  const state = { modalShownCount, downloadAttemptCount, downloadErrorCount, updaterState, deferred, appState }
  const versionsShown = { currentVersion: current_version, targetVersion }
  log.info('[AutoUpdater] Sending update-ready to renderer', { ...state, ...versionsShown, trigger })
  const shown = { modal_shown_count: modalShownCount, updater_deferred: updaterDeferred, app_state: appState, trigger }
  track('auto_update_modal_triggered', { ...versions(), ...downloads(), ...shown })
  send('tessary-update-ready', deferred, modalShownCount)
}

function registerAutoUpdaterIpc(): void {
  mainMessages.on('set-app-active-state', state => {
    appState = state.appState
    log.info('[AutoUpdater] App state changed', { appState })
    // Asks when the user leaves, provided that an update is ready and the question is not
    // deferred.
    if (appState !== 'inactive' || updaterState !== 'downloaded' || updaterDeferred) return
    log.info('[AutoUpdater] App changed to inactive and an update was ready')
    showUpdateReady('app_inactive', wasDeferred)
  })
  mainMessages.on('deferrer-update', () => {
    updaterDeferred = true
    log.info('[AutoUpdater] Update deferred by user')
    // The deferral ends even if no question can be shown now. If the user is active at that
    // moment, the next absence brings it up, and wasDeferred tells the page that it is a
    // repetition.
    setTimeout(() => {
      log.info('[AutoUpdater] Defer timeout elapsed, checking for ready update')
      updaterDeferred = false
      wasDeferred = true
      if (updaterState === 'downloaded' && appState === 'inactive') showUpdateReady('defer_timeout', true)
    }, DEFER_TIME).unref()
  })
  mainMessages.on('restart-and-install-update', installOnce)
}

function installOnce(): void {
  // The page may send its request twice, and a download without a ready page also ends here. The
  // flag lets one install through.
  if (isInstalling) {
    log.info('[AutoUpdater] Ignoring restart-and-install-update - install already started')
    return
  }
  isInstalling = true
  // Lets the handler that made the request return before the install begins.
  setImmediate(() => void install())
}

async function install(): Promise<void> {
  // Reset before anything can fail, so that periodic checks resume after a failed install. The
  // client then announces a version that is still on the disk without fetching it again.
  updaterState = 'initial'
  updaterDeferred = false // otherwise, no more checks would follow a failed install
  log.info('[AutoUpdater] Installing update (quitAndInstall)', { targetVersion })
  const shown = { ...versions(), modal_shown_count: modalShownCount }
  track('auto_update_install_attempted', { ...shown, ...downloads() })
  try {
    // Stored before quitting, for the next start to read. A focused window means that the user is
    // present, and leaves no mark.
    if (!store.getMainWindow()?.focused) await writeSetting('background-update-applied', true)
    log.info('[AutoUpdater] Settings', { settings: await readFile(settingsFile(), 'utf8').catch(() => '') })
    // The client calls this when the update is in place and before it quits, so the page hears of
    // a restart only if one follows. The pause lets its last event go out.
    await updateClient.quitAndInstall(() => {
      send('app-restarting')
      return sleep(LAST_EVENT_MS)
    })
  } catch (error) {
    // Allows another request, since this run goes on.
    isInstalling = false
    log.error('[AutoUpdater] Install failed (quitAndInstall threw)', error)
    track('auto_update_install_failed', { ...shown, error_message: (error as Error).message })
    return
  }
  log.info('[AutoUpdater] quitAndInstall returned, expecting app to quit', { watchdogMs: INSTALL_WATCHDOG })
  // A return from quitAndInstall only means that quitting was requested. If this timer still
  // fires, the program did not end, so the flag is released for another attempt.
  setTimeout(() => {
    const shipItStateExists = process.platform === 'darwin' && existsSync(getShipItStatePath())
    isInstalling = false
    log.error('[AutoUpdater] Still alive after quitAndInstall - install did not proceed', { shipItStateExists })
    const left = { watchdog_ms: INSTALL_WATCHDOG, ship_it_state_exists: shipItStateExists }
    track('auto_update_still_running_after_install', { ...shown, ...left })
  }, INSTALL_WATCHDOG)
}

// ------------------------------------------------------------------------------------------ messages to the page

const versions = () => ({ current_version, target_version: targetVersion })
const downloads = () => ({ download_attempt_count: downloadAttemptCount, download_error_count: downloadErrorCount })

/**
 * Takes the state as an argument because the error handler has already reset updaterState when it
 * calls this.
 */
function trackError(error: Error, state: typeof updaterState): void {
  track('auto_update_error', { ...versions(), error_message: error.message, updater_state: state, ...downloads() })
}

function track(topic: `auto_update_${string}`, data: Record<string, unknown>): void {
  // Analytics travel through the page, so an event is lost when the page cannot be reached.
  send('auto-updater-analytics', { topic, data })
}

function send<Channel extends keyof MainToPage>(channel: Channel, ...args: MainToPage[Channel]): void {
  // A message that cannot be delivered is logged and dropped, so that a download or an install
  // continues without a page.
  try {
    mainMessages.send(channel, ...args)
  } catch (error) {
    log.warn(`[AutoUpdater] Failed to send "${channel}" to renderer`, error)
  }
}
