import type { IncomingMessage, ServerResponse } from 'node:http'
import type { EngineEvents } from './contract.ts'

/** The stream of events. Every page that listens gets each of them. */
export class Events {
  #listeners = new Set<ServerResponse>()
  /** Counts the pages that have started listening. A new page has missed all earlier events. */
  openings = 0
  /** Called whenever a page starts listening. */
  opened = () => {}

  send<Name extends keyof EngineEvents>(name: Name, document: EngineEvents[Name]): void {
    if (!this.#listeners.size) return
    const frame = `event: ${name}\ndata: ${JSON.stringify(document)}\n\n`
    for (const listener of this.#listeners) {
      // If a page stopped reading, its events would fill the memory. It reconnects and asks for everything again.
      if (listener.writableLength > 64 * 1024 * 1024) listener.destroy()
      else listener.write(frame)
    }
  }

  listen(request: IncomingMessage, response: ServerResponse): void {
    response.writeHead(200, { 'Content-Type': 'text/event-stream', 'Cache-Control': 'no-cache' })
    response.write(':\n\n')
    request.socket.setNoDelay(true)
    this.#listeners.add(response)
    this.openings++
    this.opened()
    response.on('close', () => this.#listeners.delete(response))
  }

  /** Ends all streams. Pages reconnect by themselves. */
  drop(): void {
    for (const listener of this.#listeners) listener.destroy()
  }
}
