import { disabledVariant, type Toggle, type ToggleVariant } from '../../../platform/cloud/contract.ts'
import { featureFlagClient } from './client.ts'
import { type FlagOverrides, flagOverrideStore, mergeFlagOverrides } from './overrides.ts'
import { readPayload } from './payloads.ts'

/**
 * Returns the user's flags, for code outside the store. Selectors read them from `core/surroundings.ts`, views through
 * the hooks of `useFlags.ts`.
 */
export function allFeatureToggles(): readonly Toggle[] {
  const { toggles } = featureFlagClient.getSnapshot()
  const overrides = flagOverrideStore.getSnapshot()
  if (merged.toggles !== toggles || merged.overrides !== overrides)
    merged = { toggles, overrides, result: mergeFlagOverrides(toggles, overrides) }
  return merged.result
}
let merged = { toggles: [] as readonly Toggle[], overrides: {} as FlagOverrides, result: [] as readonly Toggle[] }

export const isFeatureEnabled = (name: string): boolean => !!findToggle(name)?.enabled

export function getFlagVariant(name: string): ToggleVariant & { feature_enabled: boolean } {
  const toggle = findToggle(name)
  return { ...(toggle?.variant ?? disabledVariant), feature_enabled: !!toggle?.enabled }
}

/** Returns the payload as it was set, not checked by a schema, or null when there is none. */
export const getFlagPayload = (name: string): unknown => payloadOf(findToggle(name)) ?? null

export const FLAG_READY_TIMEOUT_MS = 5000

/** Resolves with the first answer, good or bad, or when it takes too long. Gives true only for a good one. */
export function waitForFeatureFlags(): Promise<boolean> {
  const { promise, resolve } = Promise.withResolvers<boolean>()
  const check = () => {
    const { isReady, error } = featureFlagClient.getSnapshot()
    if (isReady || error) resolve(isReady)
  }
  const stop = featureFlagClient.subscribe(check)
  const timer = setTimeout(() => resolve(false), FLAG_READY_TIMEOUT_MS)
  check()
  return promise.finally(() => {
    stop()
    clearTimeout(timer)
  })
}

/** Calls the listener whenever the result of the functions above may have changed. */
export function subscribeToFlags(listener: () => void): () => void {
  const stops = [featureFlagClient.subscribe(listener), flagOverrideStore.subscribe(listener)]
  return () => {
    for (const stop of stops) stop()
  }
}

// ------------------------------------------------------------------------------------------------ summaries

export const enabledFlagNames = (toggles: readonly Toggle[]): string[] =>
  toggles
    .filter(({ enabled }) => enabled)
    .map(({ name }) => name)
    .sort()

/** Returns the name and payload of a flag's variant, if it has one that is on. */
export function describeToggleVariant(toggle: Toggle): { variant: string; payload: unknown } | undefined {
  if (!toggle.variant.enabled) return undefined
  return { variant: toggle.variant.name, payload: payloadOf(toggle) ?? toggle.variant.payload?.value }
}

export const enabledFlagVariants = (toggles: readonly Toggle[]) =>
  Object.fromEntries(
    toggles
      .filter(({ enabled, variant }) => enabled && variant.enabled)
      .map(toggle => [toggle.name, describeToggleVariant(toggle)!]),
  )

/** Returns the payload: JSON is parsed, anything else is text. */
export function payloadOf(toggle: Toggle | undefined): unknown {
  const payload = toggle?.variant.enabled ? toggle.variant.payload : undefined
  return payload && (payload.type === 'json' ? readPayload(payload) : payload.value)
}

const findToggle = (name: string) => allFeatureToggles().find(toggle => toggle.name === name)
