import type { EngineEvents } from '../../../platform/engine/contract.ts'
import { quorrinBaseUrl } from './address.ts'

export type EngineEventName = keyof EngineEvents
type Handler<Name extends EngineEventName> = (event: EngineEvents[Name]) => void

const listeners: { eventName: EngineEventName; handler: Handler<never> }[] = []

/** What the engine reports, to whoever listens by name. */
export const engineEventBus = {
  /** Returns what removes the listener again. */
  addListener<Name extends EngineEventName>(eventName: Name, handler: Handler<Name>): () => void {
    const entry = { eventName, handler: handler as Handler<never> }
    listeners.push(entry)
    return () => {
      const at = listeners.indexOf(entry)
      if (at >= 0) listeners.splice(at, 1)
    }
  },
  emit<Name extends EngineEventName>(eventName: Name, event: EngineEvents[Name]): void {
    for (const entry of [...listeners]) if (entry.eventName === eventName) (entry.handler as Handler<Name>)(event)
  },
}

/** A handler for each event that changes what the page holds; it runs before the bus hears the event. */
export type EngineEventHandlers = { [Name in EngineEventName]?: Handler<Name> }

const REOPEN_MS = 500

/**
 * Opens the one stream of the page, and again whenever it breaks. `opened` runs at each (re)connection: what was missed
 * meanwhile is not told again, so that is the moment to read it anew.
 */
export function openEngineEvents(
  names: readonly EngineEventName[],
  handlers: EngineEventHandlers,
  opened: () => void,
): void {
  const stream = new EventSource(`${quorrinBaseUrl}/events`)
  stream.addEventListener('open', opened)
  stream.addEventListener('error', () => {
    // The browser reconnects by itself, but not after every failure: one of an engine that is away can be final.
    if (stream.readyState === EventSource.CLOSED) setTimeout(() => openEngineEvents(names, handlers, opened), REOPEN_MS)
  })
  for (const name of names) {
    stream.addEventListener(name, ({ data }) => {
      ;(handlers[name] as Handler<typeof name> | undefined)?.(JSON.parse(data))
      engineEventBus.emit(name, JSON.parse(data)) // a copy of its own: a handler may change the first one
    })
  }
}
