import type { IncomingMessage, ServerResponse } from 'node:http'
import type { EngineEvents } from './contract.ts'

/** The stream of events: every page that listens hears each of them. */
export class Events {
  #listeners = new Set<ServerResponse>()
  /** Grows with each page that begins to listen: it has heard nothing of what was sent before. */
  openings = 0
  /** Told each time. */
  opened = () => {}

  send<Name extends keyof EngineEvents>(name: Name, document: EngineEvents[Name]): void {
    if (!this.#listeners.size) return
    const frame = `event: ${name}\ndata: ${JSON.stringify(document)}\n\n`
    for (const listener of this.#listeners) {
      // A page that stopped reading would fill the memory: it reconnects and asks for everything anew.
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

  /** Ends all streams; pages reconnect by themselves. */
  drop(): void {
    for (const listener of this.#listeners) listener.destroy()
  }
}
