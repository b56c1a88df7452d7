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

/** By their names in the account. */
let synced: Record<string, SyncedSetting> = {}
const ofEach = (read: (setting: SyncedSetting, name: string) => unknown): Record<string, unknown> =>
  Object.fromEntries(Object.entries(synced).map(([name, setting]) => [name, read(setting, name)]))
const standards = () => ofEach(({ standard }) => standard)

const QUIET_MS = 1000
/** The first pause after a failure is twice as long. */
const FIRST_PAUSE_MS = 10_000
const LONGEST_PAUSE_MS = 300_000

/** Changes that the cloud has not taken yet, by user: they outlive a restart, and a sign-out without a network. */
const waiting = persistedJson<Record<string, Record<string, unknown>>>('settings-to-sync', {})
/** Whose settings lie in the store. */
const owner = persistedText('settings-owner')
/** What the account held when it was last read. */
let held: { userId: string; settings: SyncedSettings } | undefined
/** Taken by the cloud since the user was last asked for: an answer that is on its way does not know them. */
const newer = new Set<string>()

/**
 * Settings follow the photographer to other machines. A change goes to the account once it has rested; the account's
 * settings come with each fresh description of the user, save for those that still wait to go there.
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
  listen({ actionCreator: fetchUserRequest, effect: () => newer.clear() })
  listen({
    actionCreator: fetchUserSuccess,
    effect({ payload, meta }) {
      if (meta.isRecalled) return // it may be older than what was changed since
      pull(store, payload)
      void push()
    },
  })
  listen({
    actionCreator: requestLogout,
    effect() {
      held = undefined
      owner.clear() // the store has begun anew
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
  const isOfSomebodyElse = ![null, id].includes(owner.get())
  if (isOfSomebodyElse) apply(store, standards())
  owner.set(id)
  const settings = parseSettings(stored, standards())
  held = settings ? { userId: id, settings } : undefined
  if (!settings) {
    log.info('[SettingsSync] No remote preferences found, skipping overwrite')
    return
  }
  try {
    const own = Object.entries(synced).filter(([name]) => newer.has(name))
    const newest = Object.fromEntries(own.map(([name, { select }]) => [name, select(store.getState())]))
    tellCompleted('pull', apply(store, { ...settings.fields, ...newest, ...waitingOf(id) }))
    log.info('[SettingsSync] Pull sync complete')
  } catch (error) {
    log.error('[SettingsSync] Pull sync failed', { syncError: String(error) })
    tellFailed('pull', String(error))
  }
}

/** Tells whether it changed anything. Throws, and changes nothing, when the account describes settings otherwise. */
function apply({ getState, dispatch }: AppStore, settings: Record<string, unknown>): boolean {
  const next = ofEach(({ schema }, name) => schema.parse(settings[name]))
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

/** Sends all that waits, and what is changed meanwhile. What fails is tried again, after longer and longer pauses. */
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
    held = { userId, settings: stored ?? { version: SETTINGS_SCHEMA_VERSION, fields: standards() } }
  } else {
    log.error('[SettingsSync] Failed to pull before push, using cached state')
    tellFailed('push', toAnalyticsValue(answer.error?.data))
  }
  if (held?.userId !== userId) return false // what other versions keep there would be lost

  const { version, fields: former } = held.settings
  const merged = Object.entries(changes).map(([name, own]) => [name, synced[name]?.merge?.(former[name], own) ?? own])
  const settings = { version, fields: { ...former, ...Object.fromEntries(merged) } }
  log.info('[SettingsSync] Pushing preferences to API')
  const { error } = await cloudApi.patchUserPreferences(userId, storedSettings(settings))
  if (error) {
    log.error('[SettingsSync] Failed to push settings', { error })
    tellFailed('push', toAnalyticsValue(error.data))
    return false
  }
  held = { userId, settings }
  for (const name of Object.keys(changes)) newer.add(name)
  const later = Object.entries(waitingOf(userId)).filter(([name, value]) => !dequal(value, changes[name]))
  setWaiting(userId, Object.fromEntries(later))
  log.info('[SettingsSync] Push complete')
  tellCompleted('push', !dequal(former, settings.fields))
  return true
}

const tellCompleted = (operation: 'pull' | 'push', settings_changed: boolean) =>
  trackAnalyticsEvent({ topic: 'settings_sync_completed', data: { operation, settings_changed } })
const tellFailed = (operation: 'pull' | 'push', error: string | null) =>
  trackAnalyticsEvent({ topic: 'settings_sync_error', data: { operation, error } })
