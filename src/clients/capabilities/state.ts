/*
 * Stores which capabilities the engine has reported, and answers whether one is available. Resyncs
 * write many entries and events write one; the selectors read the same map.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit'
import { CAPABILITIES } from '../../../platform/engine/contract.ts'

declare module '../../core/store.ts' {
  interface RootState {
    capabilities: ReturnType<typeof capabilities.reducer>
  }
}

/** Something that the local engine can do on this machine right now. */
type CapabilityName = (typeof CAPABILITIES)[number]

export function isKnownCapability(value: unknown): value is CapabilityName {
  return (CAPABILITIES as readonly unknown[]).includes(value)
}

export const capabilities = createSlice({
  name: 'capabilities',
  initialState: { live: {} as Partial<Record<CapabilityName, boolean>> },
  reducers: {
    capabilitiesResynced(state, { payload }: PayloadAction<Partial<Record<CapabilityName, boolean>>>) {
      // Entries missing from the payload stay as they are. The resync relies on this when it
      // leaves out capabilities that an event has just reported.
      Object.assign(state.live, payload)
    },
    capabilityChanged(state, { payload }: PayloadAction<{ name: string; available: boolean }>) {
      // The payload allows any string as the name, so the check here keeps unknown keys out of the
      // map whoever dispatches.
      if (isKnownCapability(payload.name)) state.live[payload.name] = payload.available
    },
  },
})
export const { capabilitiesResynced, capabilityChanged } = capabilities.actions

type WithCapabilities = { capabilities: ReturnType<typeof capabilities.reducer> }
/**
 * A capability that has not been reported yet is undefined in the map and counts as unavailable.
 */
export const selectCapabilityAvailable = (state: WithCapabilities, name: CapabilityName) =>
  state.capabilities.live[name] === true
/** Returns what the engine can do. A project notes it when its scan starts. */
export const selectAvailableCapabilities = (state: WithCapabilities): CapabilityName[] =>
  CAPABILITIES.filter(name => selectCapabilityAvailable(state, name))
