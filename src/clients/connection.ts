import type { SocketEvent } from './socket.worker.ts'

export interface Connection {
  readonly isOpen: boolean
  send(text: string): void
  /** Closes the connection. Its listener is not called any more. */
  close(): void
}
interface Listener {
  opened(): void
  received(text: string): void
  closed(): void
}
export type Connect = (address: string, listener: Listener) => Connection

/** Opens a WebSocket. */
export const connect: Connect = (address, { opened, received, closed }) => {
  const socket = new WebSocket(address)
  socket.onopen = opened
  socket.onmessage = ({ data }) => received(String(data))
  socket.onclose = closed
  return {
    get isOpen() {
      return socket.readyState === WebSocket.OPEN
    },
    send: text => socket.send(text),
    close() {
      socket.onopen = socket.onmessage = socket.onclose = null
      socket.close()
    },
  }
}

let worker: Worker | undefined

/**
 * Opens a WebSocket in a thread of its own. On the page's thread, a text of some megabytes would block the keys for a
 * tenth of a second, and thousands of small ones for a twentieth of the time.
 */
export const connectInThread: Connect = (address, { opened, received, closed }) => {
  worker ??= new Worker(new URL('./socket.worker.ts', import.meta.url), { type: 'module' })
  const { port1: port, port2 } = new MessageChannel()
  let isOpen = false
  port.onmessage = ({ data: event }: MessageEvent<SocketEvent>) => {
    if (event.is === 'received') return received(event.text)
    isOpen = event.is === 'opened'
    if (isOpen) opened()
    else closed()
  }
  worker.postMessage(address, [port2])
  return {
    get isOpen() {
      return isOpen
    },
    send: text => port.postMessage(text),
    close() {
      isOpen = false
      port.onmessage = null
      port.postMessage(null)
    },
  }
}

/** Returns undefined for a text that is not a readable message. */
export function readMessage<Message>(text: string): Message | undefined {
  try {
    return JSON.parse(text) ?? undefined
  } catch {
    return undefined
  }
}
