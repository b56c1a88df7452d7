/*
 * Keeps the flags in step with the user and the network, passes them to the engine, and reports
 * their use to the service. Changes of flags, of the user and of the engine's event stream all
 * lead to one delayed send, which reads the state when it runs. Returning from offline leads to a
 * delayed refresh instead.
 */
import type { FlagUsage, Toggle } from '../../../platform/cloud/contract.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { listen } from '../../core/listeners.ts'
import { log } from '../../core/log.ts'
import type { AppStore } from '../../core/store.ts'
import { networkStatus } from '../cloud/networkStatus.ts'
import { request } from '../engine/request.ts'
import { engineEventStreamState } from '../engine/streamState.ts'
import { selectUser, selectUserId } from '../signIn/select.ts'
import type { User } from '../signIn/state.ts'
import { type FlagContext, featureFlagClient } from './client.ts'
import { allFeatureToggles, enabledFlagNames, payloadOf, subscribeToFlags } from './flags.ts'

const SEND_AFTER_MS = 1000
const REFRESH_AFTER_MS = 3000
const REPORT_EVERY_MS = 60_000

/** Requests the flags of the signed-in user, and tells the engine which are on. */
export function featureFlagsWorkflow({ getState }: AppStore): void {
  const sendSoon = delayed(SEND_AFTER_MS, () => sendToEngine(selectUserId(getState())))
  featureFlagClient.start(contextOf(selectUser(getState())))
  subscribeToFlags(sendSoon.start)
  engineEventStreamState.subscribe(sendSoon.start) // an engine that has restarted knows none
  listen({
    predicate: (_, now, before) =>
      selectUserId(now) !== selectUserId(before) || selectUser(now)?.email !== selectUser(before)?.email,
    effect(_, { getState }) {
      const user = selectUser(getState())
      if (user) void featureFlagClient.updateContext(contextOf(user))
      // Needed besides the update: when the new user's answer equals the former one, the client
      // notifies nobody, and the engine would hear nothing.
      sendSoon.start()
    },
  })

  const refreshSoon = delayed(REFRESH_AFTER_MS, () => featureFlagClient.refresh())
  let wasOffline = networkStatus.isOffline
  networkStatus.subscribe(() => {
    const { isOffline } = networkStatus
    // Going offline again within the three seconds drops the refresh that was waiting.
    if (isOffline) refreshSoon.cancel()
    else if (wasOffline) refreshSoon.start()
    wasOffline = isOffline
  })
  setInterval(reportFlagMetrics, REPORT_EVERY_MS)
}

/** Reports each flag once, so that the service knows which are in use. */
export async function reportFlagMetrics(): Promise<void> {
  // Takes the toggles from the client, so a developer's overrides do not count as use.
  const { isReady, toggles } = featureFlagClient.getSnapshot()
  // Until the first answer, the toggles may be those of the last run.
  if (!isReady) return
  const usage = toggles.map(({ name, enabled, variant }): [string, FlagUsage['toggles'][string]] => {
    // A flag that is on with the variant `payload` gives yes 1, no 0 and variants `{ payload: 1
    // }`.
    const variants = variant.name === 'disabled' ? undefined : { [variant.name]: 1 }
    return [name, { yes: enabled ? 1 : 0, no: enabled ? 0 : 1, variants }]
  })
  await featureFlagClient
    .reportUsage(Object.fromEntries(usage))
    .catch(error => log.error('The use of the feature flags could not be reported', String(error)))
}

/** Returns the enabled flags: those with a payload as a record of name and payload, the others as a name. */
export function flagsForEngine(toggles: readonly Toggle[]): (string | Record<string, unknown>)[] {
  return toggles
    .filter(({ enabled }) => enabled)
    .map(toggle => {
      const payload = toggle.variant.enabled && toggle.variant.payload
      if (!payload || flagsWithoutEnginePayload.has(toggle.name)) return toggle.name
      // Broken JSON makes `payloadOf` return undefined; the engine then gets the raw text.
      return { [toggle.name]: payloadOf(toggle) ?? payload.value }
    })
}
const flagsWithoutEnginePayload = new Set(['shootTypeFeatures'])

async function sendToEngine(userId: string | undefined): Promise<void> {
  // Flags remembered from the last run are not sent: the engine waits for a real answer and a
  // signed-in user.
  if (!userId || !featureFlagClient.getSnapshot().isReady) return
  const flags = allFeatureToggles()
  log.info(`enabled feature flags: ${enabledFlagNames(flags).join(', ')}`)
  const { error } = await request('sendFeatureFlags', { body: { flags: flagsForEngine(flags) } })
  if (error) console.warn('The engine did not take the feature flags', error) // the next change sends them again
  trackAnalyticsEvent({ topic: 'feature_flags_received', data: { flags } })
}

/**
 * Works without a user as well: the id is then left out of the query, and the user's properties
 * are empty texts.
 */
function contextOf(user: User | undefined): FlagContext {
  const { app, environment, prototypeName } = tessaryApi
  return {
    userId: user?.id,
    properties: {
      email: user?.email ?? '',
      userCreationDate: user?.['inserted-at'] ?? '',
      appVersion: app.version ?? '',
      os: environment.platform,
      arch: environment.isArm64() ? 'arm64' : 'x64',
      ...(prototypeName && { prototypeName }),
    },
  }
}

/** Runs a function once, `ms` after the last call of `start`. */
function delayed(ms: number, run: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const cancel = () => clearTimeout(timer)
  const start = () => {
    // Each call starts the wait anew: with 1000 ms, calls at 0 and 600 run the function once, at
    // 1600.
    cancel()
    timer = setTimeout(run, ms)
  }
  return { start, cancel }
}
