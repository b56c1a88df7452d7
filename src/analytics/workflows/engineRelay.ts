/*
 * Waits until the engine is ready, then a second more, opens a socket to it and turns each message
 * into a usage event.
 */
import { quorrinPreviewUrl } from '../../clients/engine/address.ts'
import { selectQuorrinReady } from '../../clients/engine/ready.ts'
import { SteadySocket } from '../../clients/steadySocket.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { until } from '../../core/observe.ts'
import type { AppStore } from '../../core/store.ts'

const CONNECT_DELAY_MS = 1000
const RECONNECT_DELAY_MS = 5000

/** Forwards the engine's reports about its own work as usage events. */
export async function engineRelayWorkflow(store: AppStore): Promise<void> {
  const socket = new SteadySocket({
    // Only the first `http` is replaced, so `https` correctly becomes `wss`.
    address: () => `${quorrinPreviewUrl.replace('http', 'ws')}/analytics_ws`,
    reopenAfter: RECONNECT_DELAY_MS,
    received: relay,
  })
  await until(store, state => selectQuorrinReady(state) || undefined)
  setTimeout(() => socket.open(), CONNECT_DELAY_MS)
}

function relay(text: string): void {
  try {
    const { topic, data } = JSON.parse(text) as { topic: string; data: Record<string, unknown> }
    // `source` and `original_topic` come after the engine's data and override fields of those
    // names. A message that is `null` fails at the destructuring above and is dropped like
    // malformed JSON.
    trackAnalyticsEvent({ topic: `quorrin_${topic}`, data: { ...data, source: 'quorrin', original_topic: topic } })
  } catch {
    if (import.meta.env.DEV) console.info('[Quorrin Analytics WS] Failed to parse message:', text)
  }
}
