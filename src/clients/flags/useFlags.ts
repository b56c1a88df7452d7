/*
 * Gives views the flags, and renders them again when the service's answer or an override changes.
 * The hooks find a flag in the merged list from `flags.ts`, so overrides are already applied, and
 * add the loading and error state of the client.
 */
import { useMemo, useSyncExternalStore } from 'react'
import type { z } from 'zod'
import { disabledVariant, type ToggleVariant } from '../../../platform/cloud/contract.ts'
import { featureFlagClient } from './client.ts'
import { allFeatureToggles, subscribeToFlags } from './flags.ts'
import { parseFlagPayload } from './payloads.ts'

/**
 * React compares snapshots by identity. `allFeatureToggles` keeps its merged list until the
 * toggles or overrides are replaced; a new list on every call would make the view render
 * endlessly.
 */
export const useAllFeatureToggles = () => useSyncExternalStore(subscribeToFlags, allFeatureToggles)

export function useFeatureFlag(name: string): FlagState & { enabled: boolean } {
  const enabled = !!useToggle(name)?.enabled
  return { ...useFlagState(), enabled }
}

/** With a schema, `value` is what the schema makes of the payload; without one, it is the payload's text. */
export function useFlagVariantValue(name: string): FlagVariantValue<string | undefined>
export function useFlagVariantValue<Schema extends z.ZodType>(
  name: string,
  schema: Schema,
): FlagVariantValue<z.infer<Schema>>
export function useFlagVariantValue(name: string, schema?: z.ZodType): FlagVariantValue<unknown> {
  const { payload, ...variant } = useToggle(name)?.variant ?? disabledVariant
  const type = payload?.type
  const text = payload?.value
  // Depends on the type and text, not on the payload object, so a new answer with the same text
  // keeps the same `value`. Pass a schema that is defined outside the view, or it is parsed again
  // on each render.
  const value = useMemo(() => {
    if (!schema) return text
    return parseFlagPayload(schema, type && text !== undefined ? { type, value: text } : undefined)
  }, [schema, type, text])
  return { ...useFlagState(), ...variant, type, value }
}

interface FlagState {
  isLoading: boolean
  hasError: boolean
}
interface FlagVariantValue<Value> extends FlagState {
  /** The name and state of the variant. */
  name: string
  enabled: boolean
  type: NonNullable<ToggleVariant['payload']>['type'] | undefined
  value: Value
}

const useToggle = (name: string) => useAllFeatureToggles().find(toggle => toggle.name === name)

function useFlagState(): FlagState {
  // If the first request fails, both states are true. After a good answer, a later failure sets
  // `hasError` alone.
  const { isReady, error } = useSyncExternalStore(featureFlagClient.subscribe, featureFlagClient.getSnapshot)
  return { isLoading: !isReady, hasError: !!error }
}
