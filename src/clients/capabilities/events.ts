/*
 * Turns engine events about capabilities and scan models into store updates. Handlers check the id
 * against the names in the contract before they dispatch, so an unknown name leaves the store as
 * it was and ends in a log line.
 */
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { log } from '../../core/log.ts'
import { appStore } from '../../core/store.ts'
import type { EngineEventHandlers } from '../engine/events.ts'
import { isScanModelName, normalizeScanModelLoadState, scanModelChanged } from './scanModels.ts'
import { capabilityChanged, isKnownCapability } from './state.ts'

/** Handlers for events about what the engine can do. */
export const capabilityEvents: EngineEventHandlers = {
  capability_changed({ data }) {
    const { id: name, attributes } = data
    // The text 'true' fails this check as well: an availability has to be a real boolean here.
    if (!isKnownCapability(name) || typeof attributes.available !== 'boolean')
      return log.warn('Malformed or unknown capability_changed SSE event', data)
    log.info('Capability changed via SSE', { name, available: attributes.available })
    appStore.dispatch(capabilityChanged({ name, available: attributes.available }))
  },
  capability_requested_unavailable({ data: { id: name } }) {
    if (!name) return log.warn('Malformed capability_requested_unavailable SSE event: missing data.id')
    // The event is itself the proof that the capability is missing, so false is stored without
    // reading any attribute.
    if (isKnownCapability(name)) appStore.dispatch(capabilityChanged({ name, available: false }))
    const problem = isKnownCapability(name)
      ? 'Capability requested was not available at request time'
      : 'Unknown capability name in capability_requested_unavailable SSE event'
    log.warn(problem, { capabilityName: name })
    // Unknown names are counted too, since no return precedes this line for them.
    trackAnalyticsEvent({ topic: 'capability_requested_unavailable', data: { capability_name: name } })
  },
  scan_model_changed({ data }) {
    const { id: name, attributes } = data
    if (!isScanModelName(name)) return log.warn('Malformed or unknown scan_model_changed SSE event', data)
    // An unreadable load_status does not reject the event but becomes 'not_loaded', which takes
    // the model out of the progress count.
    const loadStatus = normalizeScanModelLoadState(attributes.load_status)
    log.info('Scan model changed via SSE', { name, loadStatus })
    appStore.dispatch(scanModelChanged({ name, loadStatus }))
  },
}
