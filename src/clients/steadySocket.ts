import { type Connection, connect } from './connection.ts'

interface SteadySocketOptions {
  address(): string
  /** Connects in another way than from this thread. */
  connect?: typeof connect
  /** Milliseconds from the end of a connection to the next attempt. */
  reopenAfter: number
  /** `isAgain`: the connection was open before and broke. */
  opened?(isAgain: boolean): void
  received(text: string): void
  closed?(): void
  /**
   * Sends "ping" at this interval. A connection without an answer in time counts as broken. While something large is on
   * its way, it gets more time, because no answer can overtake it.
   */
  ping?: { every: number; answerWithin: number }
}

/** The speed of the slowest connection that still counts as one: 32 kbit/s. */
const BYTES_PER_MS = 4
/** Returns how many milliseconds a text may take to arrive. */
export const travelTime = (length: number): number => length / BYTES_PER_MS

/** A WebSocket that opens again whenever it breaks, until it is closed. */
export class SteadySocket {
  #options: SteadySocketOptions
  #socket: Connection | undefined
  #reopening: ReturnType<typeof setTimeout> | undefined
  #pinging: ReturnType<typeof setInterval> | undefined
  #answerDue: ReturnType<typeof setTimeout> | undefined
  #wasBroken = false
  /**
   * The characters sent on this connection, those that have arrived, and how many were sent before each unanswered
   * ping.
   */
  #sent = 0
  #arrived = 0
  #pings: number[] = []

  constructor(options: SteadySocketOptions) {
    this.#options = options
  }

  get isOpen(): boolean {
    return !!this.#socket?.isOpen
  }

  /** Starts a new connection and ends any other, whether it is open, opening or waiting to reopen. */
  open(): void {
    this.close()
    const { opened, received, ping } = this.#options
    this.#socket = (this.#options.connect ?? connect)(this.#options.address(), {
      opened: () => {
        const isAgain = this.#wasBroken
        this.#wasBroken = false
        if (ping) this.#pinging = setInterval(() => this.#ping(ping.answerWithin), ping.every)
        opened?.(isAgain)
      },
      received: text => {
        clearTimeout(this.#answerDue)
        this.#answerDue = undefined
        if (text === 'pong') this.#arrived = this.#pings.shift() ?? this.#arrived
        else if (text) received(text)
      },
      closed: () => this.#broken(),
    })
  }

  send(text: string): void {
    if (!this.isOpen) return
    this.#socket!.send(text)
    this.#sent += text.length
  }

  close(): void {
    clearTimeout(this.#reopening)
    clearInterval(this.#pinging)
    clearTimeout(this.#answerDue)
    this.#answerDue = undefined
    this.#socket?.close()
    this.#socket = undefined
    this.#sent = this.#arrived = 0
    this.#pings = []
  }

  #ping(answerWithin: number): void {
    const wait = answerWithin + travelTime(this.#sent - this.#arrived)
    this.#pings.push(this.#sent)
    this.send('ping')
    this.#answerDue ??= setTimeout(() => this.#broken(), wait)
  }

  #broken(): void {
    this.close()
    this.#wasBroken = true
    this.#reopening = setTimeout(() => this.open(), this.#options.reopenAfter)
    this.#options.closed?.()
  }
}
