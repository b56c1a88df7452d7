import { dequal } from 'dequal/lite'
import { PREFERENCES_ATTRIBUTE } from '../../../platform/cloud/contract.ts'
import { cloudApi } from '../../clients/cloud/api.ts'
import { networkStatus } from '../../clients/cloud/networkStatus.ts'
import { fetchUserRequest, fetchUserSuccess, type User } from '../../clients/signIn/state.ts'
import { authTokenStore } from '../../clients/signIn/tokens.ts'
import { requestLogout } from '../../core/actions.ts'
import { toAnalyticsValue, trackAnalyticsEvent } from '../../core/analytics.ts'
import { listen } from '../../core/listeners.ts'
import { log } from '../../core/log.ts'
import { persistedJson, persistedText } from '../../core/persistedValue.ts'
import type { AppStore } from '../../core/store.ts'
import { parseSettings, SETTINGS_SCHEMA_VERSION, type SyncedSettings, storedSettings } from '../model/syncedSettings.ts'
import type { SyncedSetting } from '../synced.ts'

/** The synced settings, keyed by their names in the account. */
let synced: Record<string, SyncedSetting> = {}
const mapSettings = (read: (setting: SyncedSetting, name: string) => unknown): Record<string, unknown> =>
  Object.fromEntries(Object.entries(synced).map(([name, setting]) => [name, read(setting, name)]))
const standards = () => mapSettings(({ standard }) => standard)

const QUIET_MS = 1000
/** The first pause after a failure is twice as long. */
const FIRST_PAUSE_MS = 10_000
const LONGEST_PAUSE_MS = 300_000

/**
 * Changes that the cloud has not accepted yet, keyed by user. They survive a restart, and a sign-out without a network.
 */
const waiting = persistedJson<Record<string, Record<string, unknown>>>('settings-to-sync', {})
/** The user whose settings are in the store. */
const owner = persistedText('settings-owner')
/** The account's settings when they were last read. */
let accountSettings: { userId: string; settings: SyncedSettings } | undefined
/**
 * Settings sent to the cloud since the user was last requested. An answer that is still on its way does not include
 * them.
 */
const sentNames = new Set<string>()

/**
 * Keeps settings the same on all machines of a photographer. A change is sent to the account after a short pause. The
 * account's settings are applied with each new answer about the user, except for those that still wait to be sent.
 */
export function settingsSyncWorkflow(store: AppStore, settings: Record<string, SyncedSetting>): void {
  synced = settings
  let quiet: ReturnType<typeof setTimeout> | undefined
  for (const [name, { select, changedBy }] of Object.entries(synced))
    listen({
      predicate: action => changedBy.match(action),
      effect(_, { getState }) {
        const userId = authTokenStore.getUserId()
        if (userId === null) return
        setWaiting(userId, { ...waitingOf(userId), [name]: select(getState()) })
        clearTimeout(quiet)
        quiet = setTimeout(push, QUIET_MS)
      },
    })
  listen({ actionCreator: fetchUserRequest, effect: () => sentNames.clear() })
  listen({
    actionCreator: fetchUserSuccess,
    effect({ payload, meta }) {
      if (meta.isRecalled) return // it may be older than recent changes
      pull(store, payload)
      void push()
    },
  })
  listen({
    actionCreator: requestLogout,
    effect() {
      accountSettings = undefined
      owner.clear() // the store has been reset
    },
  })
  networkStatus.subscribe(() => void (networkStatus.isOffline || push()))
}

const waitingOf = (userId: string) => waiting.get()[userId] ?? {}
const setWaiting = (userId: string, changes: Record<string, unknown>) =>
  waiting.set(({ [userId]: _, ...others }) => (Object.keys(changes).length ? { ...others, [userId]: changes } : others))

// ------------------------------------------------------------------------------------------------ from the account

function pull(store: AppStore, { id, [PREFERENCES_ATTRIBUTE]: stored }: User): void {
  log.info('[SettingsSync] Received preferences from API')
  const belongToAnotherUser = ![null, id].includes(owner.get())
  if (belongToAnotherUser) apply(store, standards())
  owner.set(id)
  const settings = parseSettings(stored, standards())
  accountSettings = settings ? { userId: id, settings } : undefined
  if (!settings) {
    log.info('[SettingsSync] No remote preferences found, skipping overwrite')
    return
  }
  try {
    const own = Object.entries(synced).filter(([name]) => sentNames.has(name))
    const newest = Object.fromEntries(own.map(([name, { select }]) => [name, select(store.getState())]))
    trackCompleted('pull', apply(store, { ...settings.fields, ...newest, ...waitingOf(id) }))
    log.info('[SettingsSync] Pull sync complete')
  } catch (error) {
    log.error('[SettingsSync] Pull sync failed', { syncError: String(error) })
    trackFailed('pull', String(error))
  }
}

/**
 * Applies the account's settings, and returns whether anything changed. If the account describes settings differently,
 * it throws and changes nothing.
 */
function apply({ getState, dispatch }: AppStore, settings: Record<string, unknown>): boolean {
  const next = mapSettings(({ schema }, name) => schema.parse(settings[name]))
  const changed = Object.entries(synced).filter(
    ([name, { select }]) => next[name] !== undefined && !dequal(next[name], select(getState())),
  )
  for (const [name, { pulled }] of changed) dispatch(pulled(next[name]))
  return changed.length > 0
}

// ------------------------------------------------------------------------------------------------ to the account

let pushing: Promise<void> | undefined
let again: ReturnType<typeof setTimeout> | undefined
let pause = FIRST_PAUSE_MS

/**
 * Sends all waiting changes, including those made meanwhile. After a failure it tries again, with longer and longer
 * pauses.
 */
function push(): Promise<void> {
  clearTimeout(again)
  pushing ??= pushAll().finally(() => {
    pushing = undefined
    const userId = authTokenStore.getUserId()
    const isLeft = userId !== null && Object.keys(waitingOf(userId)).length > 0
    pause = isLeft ? Math.min(2 * pause, LONGEST_PAUSE_MS) : FIRST_PAUSE_MS
    if (isLeft && !networkStatus.isOffline) again = setTimeout(push, pause)
  })
  return pushing
}
async function pushAll(): Promise<void> {
  while (await pushWaiting()) {}
}

async function pushWaiting(): Promise<boolean> {
  const userId = authTokenStore.getUserId()
  const changes = userId === null ? {} : waitingOf(userId)
  if (userId === null || !Object.keys(changes).length) return false

  log.info('[SettingsSync] Push started', Object.keys(changes))
  log.info('[SettingsSync] Pulling latest preferences before push')
  const answer = await cloudApi.getLoggedInUser()
  if (authTokenStore.getUserId() !== userId) return false
  if (answer.data?.data && !answer.isRecalled) {
    const stored = parseSettings(answer.data.data.attributes[PREFERENCES_ATTRIBUTE], standards())
    accountSettings = { userId, settings: stored ?? { version: SETTINGS_SCHEMA_VERSION, fields: standards() } }
  } else {
    log.error('[SettingsSync] Failed to pull before push, using cached state')
    trackFailed('push', toAnalyticsValue(answer.error?.data))
  }
  if (accountSettings?.userId !== userId) return false // the settings that other versions keep there would be lost

  const { version, fields: former } = accountSettings.settings
  const merged = Object.entries(changes).map(([name, own]) => [name, synced[name]?.merge?.(former[name], own) ?? own])
  const settings = { version, fields: { ...former, ...Object.fromEntries(merged) } }
  log.info('[SettingsSync] Pushing preferences to API')
  const { error } = await cloudApi.patchUserPreferences(userId, storedSettings(settings))
  if (error) {
    log.error('[SettingsSync] Failed to push settings', { error })
    trackFailed('push', toAnalyticsValue(error.data))
    return false
  }
  accountSettings = { userId, settings }
  for (const name of Object.keys(changes)) sentNames.add(name)
  const later = Object.entries(waitingOf(userId)).filter(([name, value]) => !dequal(value, changes[name]))
  setWaiting(userId, Object.fromEntries(later))
  log.info('[SettingsSync] Push complete')
  trackCompleted('push', !dequal(former, settings.fields))
  return true
}

const trackCompleted = (operation: 'pull' | 'push', settings_changed: boolean) =>
  trackAnalyticsEvent({ topic: 'settings_sync_completed', data: { operation, settings_changed } })
const trackFailed = (operation: 'pull' | 'push', error: string | null) =>
  trackAnalyticsEvent({ topic: 'settings_sync_error', data: { operation, error } })
