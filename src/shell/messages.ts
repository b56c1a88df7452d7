import {
  type BridgeMessages,
  bridgeMessages,
  type Call,
  type MainToPage,
  type PageToMain,
  type PerCall,
  pageToMain,
  perCallChannels,
  type Questions,
  questions,
  type Requests,
  requests,
} from './channels.ts'
import { store } from './store.ts'
import { log } from './support/log.ts'

type Incoming = PageToMain & BridgeMessages
type Handler = (...args: never[]) => unknown

const listeners = new Map<string, Set<Handler>>()
const handlers = new Map<string, Handler>()

/** The main process's end of the channels. */
export const mainMessages = {
  on<Channel extends keyof Incoming>(channel: Channel, listener: (...args: Incoming[Channel]) => unknown): void {
    listeners.set(channel, (listeners.get(channel) ?? new Set()).add(listener as Handler))
  },
  handle<Channel extends keyof Requests>(channel: Channel, handler: Answers<Call<Requests[Channel]>>): void {
    handlers.set(channel, handler as Handler)
  },
  answer<Channel extends keyof Questions>(channel: Channel, handler: Answers<Call<Questions[Channel]>>): void {
    handlers.set(channel, handler as Handler)
  },
  /** Does nothing while there is no window. */
  send<Channel extends keyof MainToPage>(channel: Channel, ...args: MainToPage[Channel]): void {
    store.getMainWindow()?.send(channel, ...args)
  },
}

/**
 * Opens the channel of one running call. Returns functions to report progress to the page and to close the channel. A
 * message from the page on it means cancel. Channel names of any other kind are refused.
 */
export function openCallChannel<Prefix extends keyof PerCall>(
  prefix: Prefix,
  channel: string,
  onCancel: () => void,
): { tell(...args: PerCall[Prefix]): void; close(): void } {
  if (!isCallChannel(channel) || !channel.startsWith(prefix)) throw new Error('Not a channel of a call')
  listeners.set(channel, new Set([onCancel]))
  return {
    tell: (...args) => store.getMainWindow()?.send(channel, ...args),
    close: () => listeners.delete(channel),
  }
}

// ------------------------------------------------------------------------------------------ messages from the window

export function receiveMessage(channel: string, args: unknown[]): void {
  if (!Object.hasOwn(pageToMain, channel) && !Object.hasOwn(bridgeMessages, channel) && !isCallChannel(channel)) return
  for (const listener of listeners.get(channel) ?? []) {
    const failed = (error: unknown) => log.error(`The message "${channel}" failed`, error)
    try {
      Promise.resolve(listener(...(args as never[]))).catch(failed)
    } catch (error) {
      failed(error)
    }
  }
}

export function answerRequest(channel: string, args: unknown[]): unknown {
  const handler = Object.hasOwn(requests, channel) && handlers.get(channel)
  if (!handler) throw new Error(`Nothing answers "${channel}"`)
  return handler(...(args as never[]))
}

export function answerQuestion(channel: string, args: unknown[]): unknown {
  const handler = Object.hasOwn(questions, channel) && handlers.get(channel)
  if (!handler) throw new Error(`Nothing answers "${channel}"`)
  return handler(...(args as never[]))
}

type Answers<Function> = Function extends (...args: infer Args) => infer Answer
  ? (...args: Args) => Answer | Promise<Answer>
  : never

function isCallChannel(channel: string): boolean {
  const [, prefix = ''] = /^(.+)-[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/.exec(channel) ?? []
  return Object.hasOwn(perCallChannels, prefix)
}
