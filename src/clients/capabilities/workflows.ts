import { log } from '../../core/log.ts'
import type { AppStore } from '../../core/store.ts'
import { engineEventBus } from '../engine/events.ts'
import { request } from '../engine/request.ts'
import type { RequestResult } from '../engine/result.ts'
import { engineEventStreamState } from '../engine/streamState.ts'
import { isScanModelName, normalizeScanModelLoadState, scanModelsResynced } from './scanModels.ts'
import { capabilitiesResynced, isKnownCapability } from './state.ts'

const firstAnswer = Promise.withResolvers<void>()
/** Resolves once the engine has said what it can do. */
export const capabilitiesKnown = firstAnswer.promise

/** Asks what the engine can do whenever its event stream opens, because no event is sent twice. */
export function capabilitiesWorkflow({ dispatch }: Pick<AppStore, 'dispatch'>): void {
  engineEventStreamState.subscribe(
    resync({
      event: 'capability_changed',
      what: 'capabilities',
      ask: signal => request('getCapabilities', {}, { signal }),
      take(found) {
        const known = found.filter(({ id }) => isKnownCapability(id))
        dispatch(
          capabilitiesResynced(Object.fromEntries(known.map(one => [one.id, one.attributes.available === true]))),
        )
        firstAnswer.resolve()
      },
    }),
  )
  engineEventStreamState.subscribe(
    resync({
      event: 'scan_model_changed',
      what: 'scan models',
      ask: signal => request('getScanModels', {}, { signal }),
      take(found) {
        const known = found.filter(({ id }) => isScanModelName(id))
        const states = known.map(one => [one.id, normalizeScanModelLoadState(one.attributes.load_status)])
        dispatch(scanModelsResynced(Object.fromEntries(states)))
      },
    }),
  )
}

interface Resync<Entry> {
  event: 'capability_changed' | 'scan_model_changed'
  /** The name for log lines. */
  what: string
  ask(signal: AbortSignal): Promise<RequestResult<{ data?: Entry[] }>>
  take(found: Entry[]): void
}

/**
 * Returns a function that asks again. Changes reported by events meanwhile are newer than the answer, and a new request
 * cancels the last one.
 */
function resync<Entry extends { id: string }>({ event, what, ask, take }: Resync<Entry>): () => Promise<void> {
  let latest = new AbortController()
  return async () => {
    latest.abort()
    const { signal } = (latest = new AbortController())
    const reportedIds = new Set<string>()
    const stop = engineEventBus.addListener(event, ({ data }) => void reportedIds.add(data.id))
    const { data, error } = await ask(signal)
    stop()
    if (signal.aborted) return
    if (error) log.warn(`Failed to fetch ${what}`, error)
    else take((data.data ?? []).filter(({ id }) => !reportedIds.has(id)))
  }
}
