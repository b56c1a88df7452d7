import { EventEmitter } from 'node:events'
import { expect, test, vi } from 'vitest'
import type { AppWindow } from '../../platform/runtime/types.ts'

vi.spyOn(console, 'error').mockImplementation(() => {})

test.each([
  ['asks the page, and the window stays until it agrees', true, false, ['confirm-app-quit'], 0],
  ['does not ask a page that cannot answer', false, false, [], 1],
  ['does not ask again after quitting is confirmed', true, true, [], 1],
])('%s', async (_, canAnswer, confirmed, asked, closed) => {
  vi.resetModules()
  const { askBeforeClosing, letUpdateQuit } = await import('./quit.ts')
  const { runtime } = await import('./runtime.ts')
  const { store } = await import('./store.ts')
  const sent: string[] = []
  const destroy = vi.fn()
  const window = Object.assign(new EventEmitter(), {
    canAnswer: async () => canAnswer,
    condition: () => ({}),
    send: (channel: string) => sent.push(channel),
    destroy,
  }) as unknown as AppWindow
  vi.spyOn(runtime, 'quit').mockImplementation(() => void window.emit('close'))
  store.setMainWindow(window)
  askBeforeClosing(window)
  if (confirmed) letUpdateQuit()
  window.emit('close')
  await vi.waitUntil(() => sent.length || destroy.mock.calls.length, 10_000)
  expect([sent, destroy.mock.calls.length]).toEqual([asked, closed])
})
