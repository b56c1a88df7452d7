import type { AnalyticsTopic } from './analyticsTopics.ts'
import { log } from './log.ts'
import type { RootState } from './store.ts'

/** What happened, for the usage statistics. Keys of the data are snake_case. */
export interface AnalyticsEvent {
  topic: AnalyticsTopic
  data?: Record<string, unknown>
  /** Send at once, past the queue, when the connection allows. */
  optimistic?: boolean
  /** Version of the data's layout. */
  vsn?: number
}

/** With its topic as the cloud knows it. */
export interface BuiltEvent extends Omit<AnalyticsEvent, 'topic'> {
  topic: string
}

/** Takes finished events and keeps them until the cloud has them. Events wait until it is connected. */
export interface AnalyticsQueue {
  publishEvent(event: BuiltEvent, route: string): void
}

/** The store and the queue are made later than the first events. */
export const analytics = {
  getState: undefined as (() => RootState) | undefined,
  connect: (queue: AnalyticsQueue): void => connected.resolve(queue),
}

/**
 * Reports an event. It never makes its caller wait nor fails it: a builder runs on the next turn, with the state that
 * the caller leaves behind, and all events go out after the one that opens the session. One that gives nothing reports
 * nothing.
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

/** For the events of the session itself, whose topics are complete. They wait for nothing. */
export async function sendBuiltAnalyticsEvent(event: BuiltEvent): Promise<void> {
  await publish(event, currentRoute())
  if (event.topic === 'tessary_app_session_started') sessionStartedGate.resolve()
}

/** Runs when the queue has all events that were reported before. */
export function afterReportedEvents(work: () => void): void {
  setTimeout(() => {
    last = last.then(work).catch(error => log.warn('What follows the events failed', String(error)))
  })
}

/** Lists and records become text; what is empty becomes null. */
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
    log.warn('An analytics event could not be queued', String(error)) // those behind it must go on
  }
}
