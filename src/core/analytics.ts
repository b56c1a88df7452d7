import type { AnalyticsTopic } from './analyticsTopics.ts'
import { log } from './log.ts'
import type { RootState } from './store.ts'

/** Something that happened, for the usage statistics. Keys of the data are snake_case. */
export interface AnalyticsEvent {
  topic: AnalyticsTopic
  data?: Record<string, unknown>
  /** Sends the event at once, past the queue, when the connection allows. */
  optimistic?: boolean
  /** Version of the data's layout. */
  vsn?: number
}

/** An event with its topic as the cloud knows it. */
export interface BuiltEvent extends Omit<AnalyticsEvent, 'topic'> {
  topic: string
}

/** Takes finished events and keeps them until the cloud has them. Events wait until it is connected. */
export interface AnalyticsQueue {
  publishEvent(event: BuiltEvent, route: string): void
}

/** The first events happen before the store and the queue exist, so both are set later. */
export const analytics = {
  getState: undefined as (() => RootState) | undefined,
  connect: (queue: AnalyticsQueue): void => connected.resolve(queue),
}

/**
 * Reports an event. It never delays its caller and never throws. A builder runs on the next turn, with the state that
 * the caller leaves behind; if it returns nothing, nothing is reported. All events go out after the one that opens the
 * session.
 */
export function trackAnalyticsEvent<Args extends unknown[]>(
  eventOrBuilder: AnalyticsEvent | ((state: RootState, ...args: Args) => AnalyticsEvent | undefined),
  ...args: Args
): void {
  const route = currentRoute()
  setTimeout(() => {
    try {
      const event =
        typeof eventOrBuilder === 'function' ? eventOrBuilder(analytics.getState!(), ...args) : eventOrBuilder
      if (!event) return
      const topic = event.topic.startsWith('quorrin_') ? event.topic : `tessary_${event.topic}`
      last = last.then(() => publish({ ...event, topic }, route))
    } catch (error) {
      log.warn('An analytics event could not be built', String(error))
    }
  })
}

/** Sends an event of the session itself, whose topic is already complete. It waits for no other event. */
export async function sendBuiltAnalyticsEvent(event: BuiltEvent): Promise<void> {
  await publish(event, currentRoute())
  if (event.topic === 'tessary_app_session_started') sessionStartedGate.resolve()
}

/** Runs work once the queue has all events that were reported before. */
export function afterReportedEvents(work: () => void): void {
  setTimeout(() => {
    last = last.then(work).catch(error => log.warn('What follows the events failed', String(error)))
  })
}

/** Turns lists and records into JSON text, and empty values into null. */
export function toAnalyticsValue(value: unknown): string | null {
  if (typeof value === 'string') return value || null
  if (Array.isArray(value) && !value.length) return null
  try {
    return JSON.stringify(value) ?? null
  } catch {
    return null
  }
}

const connected = Promise.withResolvers<AnalyticsQueue>()
const sessionStartedGate = Promise.withResolvers<void>()
let last: Promise<void> = sessionStartedGate.promise

const currentRoute = () => analytics.getState?.().surroundings.route ?? ''

async function publish(event: BuiltEvent, route: string): Promise<void> {
  const queue = await connected.promise
  try {
    queue.publishEvent(event, route)
  } catch (error) {
    log.warn('An analytics event could not be queued', String(error)) // the events behind it must still go out
  }
}
