/*
 * Checks which addresses enable the chat, how commands reach its frame and which messages from it
 * are believed. A plain event target stands in for the window and mock objects for the frame, so
 * no browser is needed.
 */
import { beforeEach, expect, test, vi } from 'vitest'

const page = new EventTarget()
/**
 * Loads a fresh copy of the module for each call, so that no queue or connection carries over. The
 * address and window are stubbed before the import, in time for code that runs on loading.
 */
const load = async (address?: string) => {
  vi.resetModules()
  vi.stubEnv('VITE_CHAT_ADDRESS', address)
  vi.stubGlobal('window', page)
  return import('./customerChat.ts')
}
const frame = () => ({ postMessage: vi.fn() }) as unknown as Window & { postMessage: ReturnType<typeof vi.fn> }
const say = (message: Partial<MessageEvent>) => page.dispatchEvent(Object.assign(new Event('message'), message))
beforeEach(() => void vi.unstubAllEnvs())

test.each([undefined, '', 'chat', 'http://chat.example', 'javascript:alert(1)'])('no chat at "%s"', async address => {
  expect((await load(address)).chatAddress).toBeUndefined()
})

// `boot` is sent before there is a frame and must arrive first once it connects. The target is the
// bare origin, without `/widget`.
test('commands wait for the chat, and reach only its own page', async () => {
  const { customerChat, connectCustomerChat } = await load('https://chat.example/widget')
  customerChat('boot', { language: 'de' })
  const chat = frame()
  connectCustomerChat(chat)
  customerChat('show')
  expect(chat.postMessage.mock.calls).toEqual([
    [{ command: 'boot', values: [{ language: 'de' }] }, 'https://chat.example'],
    [{ command: 'show', values: [] }, 'https://chat.example'],
  ])
})

test('only the chat itself can say that it was closed', async () => {
  const { customerChat, connectCustomerChat, onCustomerChat } = await load('https://chat.example')
  // Comes before the listener, so `heard` starts out empty.
  customerChat('show')
  const heard: string[] = []
  const chat = frame()
  onCustomerChat(event => heard.push(event))
  connectCustomerChat(chat)
  const data = { event: 'hide' }
  // Right origin but wrong frame, then right frame but wrong origin: neither may count.
  say({ source: frame(), origin: 'https://chat.example', data })
  say({ source: chat, origin: 'https://elsewhere.example', data })
  expect(heard).toEqual([])
  say({ source: chat, origin: 'https://chat.example', data })
  expect(heard).toEqual(['hide'])
})

test('each opening is reported once, and has an id of its own', async () => {
  const chat = await load('https://chat.example')
  const heard: unknown[] = []
  chat.onCustomerChat(event => heard.push(event, chat.helpChatId))
  const view = frame()
  chat.connectCustomerChat(view)
  chat.customerChat('show')
  // The chat confirms an opening that was already reported, so this must add nothing.
  say({ source: view, origin: 'https://chat.example', data: { event: 'show' } })
  chat.customerChat('hide')
  chat.customerChat('show')
  // Events and ids alternate in `heard`, so the ids of the two openings stand at 1 and 5.
  const [, first, , , , second] = heard
  expect(heard).toEqual(['show', first, 'hide', first, 'show', second])
  expect(first).not.toBe(second)
})
