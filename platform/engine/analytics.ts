import type { WebSocket } from 'ws'
import type { AnalyticsMessages } from './contract.ts'

const KEPT = 100

/** Sends usage events to the page. They wait until a page listens, which happens a moment after the engine is ready. */
export class Analytics {
  #listeners = new Set<WebSocket>()
  #waiting: string[] = []

  send<Topic extends keyof AnalyticsMessages>(topic: Topic, data: AnalyticsMessages[Topic]): void {
    this.#waiting.push(JSON.stringify({ topic, data }))
    this.#waiting.splice(0, this.#waiting.length - KEPT)
    this.#deliver()
  }

  listen(socket: WebSocket): void {
    this.#listeners.add(socket)
    socket.on('close', () => this.#listeners.delete(socket))
    this.#deliver()
  }

  #deliver(): void {
    if (!this.#listeners.size) return
    for (const message of this.#waiting) for (const listener of this.#listeners) listener.send(message)
    this.#waiting = []
  }
}
