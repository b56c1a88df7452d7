/**
 * The support chat is an outside service. Its page runs in a frame of its own, with no access to files and programs.
 * The two sides exchange messages: commands go in, "show" and "hide" come back.
 */
type ChatCommand = 'boot' | 'update' | 'shutdown' | 'show' | 'hide' | 'trackEvent'
type ChatEvent = 'show' | 'hide'

/** The address of the chat. Only HTTPS pages are loaded; without an address there is no chat. */
export const chatAddress = readAddress(import.meta.env?.VITE_CHAT_ADDRESS)

let frame: Window | undefined
const waiting: unknown[] = []
const listeners = new Set<(event: ChatEvent) => void>()

/** Sends a command to the chat. Commands wait until the chat has loaded. */
export function customerChat(command: ChatCommand, ...values: unknown[]): void {
  if (!chatAddress) return
  const message = { command, values }
  if (frame) frame.postMessage(message, chatAddress.origin)
  else waiting.push(message)
  if (command === 'show' || command === 'hide') tell(command)
}

/** Calls the listener when the chat is shown or hidden. Returns a function that removes it. */
export function onCustomerChat(listener: (event: ChatEvent) => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Connects to the frame that has loaded the chat. Returns a function that disconnects from it. */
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

/** The id of the current opening of the chat, for events about it. Each opening gets a new one. */
export let helpChatId: string | undefined
export let isChatShown = false

/**
 * Tells listeners when the chat is shown or hidden. The chat also reports what it was told to do, so repeated events
 * are ignored.
 */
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
