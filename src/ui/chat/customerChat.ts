/**
 * The support chat is an outside service. Its page stands in a frame of its own, out of reach of the bridge to files
 * and programs; the two talk in messages: commands go in, "show" and "hide" come back.
 */
export type ChatCommand = 'boot' | 'update' | 'shutdown' | 'show' | 'hide' | 'trackEvent'
type ChatEvent = 'show' | 'hide'

/** Only pages of HTTPS are loaded; without an address there is no chat. */
export const chatAddress = readAddress(import.meta.env?.VITE_CHAT_ADDRESS)

let frame: Window | undefined
const waiting: unknown[] = []
const listeners = new Set<(event: ChatEvent) => void>()

/** Commands given before the chat has loaded are kept for it. */
export function customerChat(command: ChatCommand, ...values: unknown[]): void {
  if (!chatAddress) return
  const message = { command, values }
  if (frame) frame.postMessage(message, chatAddress.origin)
  else waiting.push(message)
  if (command === 'show' || command === 'hide') tell(command)
}

/** Hears the chat being shown and hidden. */
export function onCustomerChat(listener: (event: ChatEvent) => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Joins the frame that has loaded; the answer parts from it. */
export function connectCustomerChat(loaded: Window): () => void {
  frame = loaded
  for (const message of waiting.splice(0)) loaded.postMessage(message, chatAddress!.origin)
  const listener = ({ source, origin, data }: MessageEvent) => {
    if (source !== loaded || origin !== chatAddress!.origin) return
    if (data?.event === 'show' || data?.event === 'hide') tell(data.event)
  }
  window.addEventListener('message', listener)
  return () => {
    window.removeEventListener('message', listener)
    frame = undefined
  }
}

/** The id of the present opening of the chat, for what is told of it; a new one each time. */
export let helpChatId: string | undefined
export let isChatShown = false

/** The chat also reports what it was told to do. */
function tell(event: ChatEvent): void {
  if ((event === 'show') === isChatShown) return
  isChatShown = !isChatShown
  if (isChatShown) helpChatId = crypto.randomUUID()
  for (const listener of listeners) listener(event)
}

function readAddress(text: string | undefined): URL | undefined {
  if (!text || !URL.canParse(text)) return undefined
  const address = new URL(text)
  return address.protocol === 'https:' ? address : undefined
}
