interface SteadySocketOptions {
  address(): string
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
  #socket: WebSocket | undefined
  #reopening: ReturnType<typeof setTimeout> | undefined
  #pinging: ReturnType<typeof setInterval> | undefined
  #answerDue: ReturnType<typeof setTimeout> | undefined
  #wasBroken = false

  constructor(options: SteadySocketOptions) {
    this.#options = options
  }

  get isOpen(): boolean {
    return this.#socket?.readyState === WebSocket.OPEN
  }

  /** Begins a new connection in place of any other, open, opening or due. */
  open(): void {
    this.close()
    const { address, opened, heard, ping } = this.#options
    const socket = new WebSocket(address())
    this.#socket = socket
    socket.onopen = () => {
      const isAgain = this.#wasBroken
      this.#wasBroken = false
      if (ping) this.#pinging = setInterval(() => this.#ping(ping.answerWithin), ping.every)
      opened?.(isAgain)
    }
    socket.onmessage = ({ data }) => {
      clearTimeout(this.#answerDue)
      this.#answerDue = undefined
      if (data && data !== 'pong') heard(String(data))
    }
    socket.onclose = () => this.#broken()
  }

  send(text: string): void {
    if (this.isOpen) this.#socket!.send(text)
  }

  close(): void {
    clearTimeout(this.#reopening)
    clearInterval(this.#pinging)
    clearTimeout(this.#answerDue)
    this.#answerDue = undefined
    const socket = this.#socket
    this.#socket = undefined
    if (!socket) return
    socket.onopen = socket.onmessage = socket.onclose = null
    socket.close()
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
