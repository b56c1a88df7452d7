import { ErrorCode, type SocketAnswer } from '../../platform/cloud/contract.ts'
import { cloudAddress } from '../clients/cloud/address.ts'
import { connect } from '../clients/connection.ts'
import { authTokenStore } from '../clients/signIn/tokens.ts'
import { SteadySocket, travelTime } from '../clients/steadySocket.ts'
import { log, reportError } from '../core/log.ts'
import { type Outcome, retryDelay } from './queue/delivery.ts'
import type { QueuedCommand } from './queue/storage.ts'

const RESEND_INTERVAL_MS = 10_000

/** The connection that sends usage events to the cloud in the name of the signed-in user. */
export class EventsSocket {
  #isWanted = false
  #isAuthenticated = false
  #authenticated: (isAgain: boolean) => void
  #isAgain = false
  /** The number of refused tokens since the last welcome. */
  #attempts = 0
  #isTokenRefused = false
  #retry: ReturnType<typeof setTimeout> | undefined
  #awaited: { command: QueuedCommand; end(outcome: Outcome): void } | undefined
  #connect: typeof connect
  #socket = new SteadySocket({
    address: () => `${cloudAddress('coreGatewayWebSocketUrl')}/events/rt`,
    connect: (address, listener) => this.#connect(address, listener),
    reopenAfter: 20_000,
    ping: { every: 1500, answerWithin: 2000 },
    opened: isAgain => {
      this.#isAgain = isAgain
      if (this.#attempts) this.#retryLater()
      else this.authenticateEventsSocket()
    },
    received: text => this.#handleMessage(text),
    closed: () => this.#lost(),
  })

  /** `authenticated` runs after each welcome; `isAgain` says whether the connection had broken before. */
  constructor(authenticated: (isAgain: boolean) => void, connectBy = connect) {
    this.#authenticated = authenticated
    this.#connect = connectBy
  }

  /** Whether the cloud accepts commands. */
  get isReady(): boolean {
    return this.#isAuthenticated && this.#socket.isOpen
  }

  open(): void {
    this.#isWanted = true
    this.#socket.open()
  }

  /**
   * Starts a new connection in place of the old one. It must be authenticated again, and earlier failures no longer
   * count.
   */
  renew(): void {
    this.#attempts = 0
    this.#isTokenRefused = false
    clearTimeout(this.#retry)
    this.#retry = undefined
    this.#lost()
    if (this.#isWanted) this.#socket.open()
  }

  /** Authenticates the connection. If it is not open yet, this happens when it opens. */
  authenticateEventsSocket(): void {
    const token = authTokenStore.getToken()
    if (token && !this.#isAuthenticated) this.#socket.send(JSON.stringify({ cmd: 'auth', token }))
  }

  /** Sends a command repeatedly until it is answered. Only one command may be sent at a time. */
  deliver(command: QueuedCommand): Promise<Outcome> {
    const { promise, resolve } = Promise.withResolvers<Outcome>()
    const text = JSON.stringify(command)
    const send = () => this.#socket.send(text)
    const resending = setInterval(send, RESEND_INTERVAL_MS + travelTime(text.length))
    const end = (outcome: Outcome) => {
      clearInterval(resending)
      this.#awaited = undefined
      resolve(outcome)
    }
    this.#awaited = { command, end }
    send()
    return promise
  }
  /** Sends a command once, without finding out whether it arrived. */
  sendNow(command: QueuedCommand): void {
    this.#socket.send(JSON.stringify(command))
  }

  #lost(): void {
    this.#isAuthenticated = false
    this.#awaited?.end('lost')
  }

  #handleMessage(text: string): void {
    const answer = parse(text)
    if (!answer) return
    if ('msg' in answer && answer.msg === 'welcome') this.#welcomed()
    else if ('data' in answer && answer.data) {
      if (this.#awaited && isAnswerTo(this.#awaited.command, answer.data)) this.#awaited.end('accepted')
    } else if ('errors' in answer && Array.isArray(answer.errors) && answer.errors.length) {
      log.warn('The cloud refused usage events', answer.errors)
      if (this.#isAuthenticated) this.#awaited?.end('refused')
      else this.#refused(answer.errors[0]!)
    }
  }

  #welcomed(): void {
    if (this.#attempts > 1)
      reportError(new Error('Analytics auth recovered after retries'), { attemptCount: this.#attempts })
    clearTimeout(this.#retry)
    this.#retry = undefined
    this.#attempts = 0
    this.#isTokenRefused = false
    this.#isAuthenticated = true
    this.#authenticated(this.#isAgain)
    this.#isAgain = false
  }

  #refused({ code, status }: { code?: string; status?: number }): void {
    if (!this.#attempts) reportError(new Error('Analytics auth failed'), { code, status, isReconnect: this.#isAgain })
    this.#attempts++
    log.warn('Analytics auth failed, scheduling retry', { code, status })
    this.#isTokenRefused = status === 401 || code === ErrorCode.invalidToken
    this.#retryLater()
  }

  #retryLater(): void {
    this.#retry ??= setTimeout(async () => {
      if (this.#isTokenRefused && this.#socket.isOpen && !(await authTokenStore.refreshTokens()))
        log.warn('Analytics auth token refresh failed')
      this.#retry = undefined
      this.authenticateEventsSocket()
    }, retryDelay(this.#attempts))
  }
}

const isAnswerTo = (command: QueuedCommand, data: object): boolean =>
  command.cmd === 'publish_event' ? 'id' in data && data.id === command.event.id : 'meta' in data

function parse(text: string): SocketAnswer | undefined {
  try {
    const answer = JSON.parse(text)
    return typeof answer === 'object' && answer ? answer : undefined
  } catch {
    return undefined
  }
}
