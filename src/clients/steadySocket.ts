import { type Connection, connect } from './connection.ts'

interface SteadySocketOptions {
  address(): string
  /** How it connects, if not from this thread. */
  connect?: typeof connect
  /** Milliseconds from the end of a connection to the next one. */
  reopenAfter: number
  /** `isAgain`: it was open before and broke off. */
  opened?(isAgain: boolean): void
  heard(text: string): void
  closed?(): void
  /** Asks "ping" so often. A connection that says nothing within the time counts as broken. */
  ping?: { every: number; answerWithin: number }
}

/** A WebSocket that opens again whenever it breaks, for as long as somebody wants it. */
export class SteadySocket {
  #options: SteadySocketOptions
  #socket: Connection | undefined
  #reopening: ReturnType<typeof setTimeout> | undefined
  #pinging: ReturnType<typeof setInterval> | undefined
  #answerDue: ReturnType<typeof setTimeout> | undefined
  #wasBroken = false

  constructor(options: SteadySocketOptions) {
    this.#options = options
  }

  get isOpen(): boolean {
    return !!this.#socket?.isOpen
  }

  /** Begins a new connection in place of any other, open, opening or due. */
  open(): void {
    this.close()
    const { opened, heard, ping } = this.#options
    this.#socket = (this.#options.connect ?? connect)(this.#options.address(), {
      opened: () => {
        const isAgain = this.#wasBroken
        this.#wasBroken = false
        if (ping) this.#pinging = setInterval(() => this.#ping(ping.answerWithin), ping.every)
        opened?.(isAgain)
      },
      heard: text => {
        clearTimeout(this.#answerDue)
        this.#answerDue = undefined
        if (text && text !== 'pong') heard(text)
      },
      closed: () => this.#broken(),
    })
  }

  send(text: string): void {
    if (this.isOpen) this.#socket!.send(text)
  }

  close(): void {
    clearTimeout(this.#reopening)
    clearInterval(this.#pinging)
    clearTimeout(this.#answerDue)
    this.#answerDue = undefined
    this.#socket?.close()
    this.#socket = undefined
  }

  #ping(answerWithin: number): void {
    this.send('ping')
    this.#answerDue ??= setTimeout(() => this.#broken(), answerWithin)
  }

  #broken(): void {
    this.close()
    this.#wasBroken = true
    this.#reopening = setTimeout(() => this.open(), this.#options.reopenAfter)
    this.#options.closed?.()
  }
}
