/*
 * Passes requests in the form of the main process to showMainProcessToast and checks what arrives
 * in the shared toastQueue.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Translate } from '../locales/useTranslation.ts'
import { type MainProcessToast, showMainProcessToast } from './ToastIpcBridge.tsx'
import { toast, toastQueue } from './toast.ts'

/**
 * Brackets mark what went through translation: the id "x" with the value 2 would give "[x 2]",
 * while plain text stays bare.
 */
const t = (({ id, values = {} }: { id: string; values?: object }) =>
  `[${[id, ...Object.values(values)].join(' ')}]`) as Translate

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  // The queue is shared by all cases, so a toast left over would be the first one in the next
  // case.
  toast.clearToasts()
  vi.useRealTimers()
})

test.each<[string, MainProcessToast, object | undefined]>([
  ['a message', ['toast.supportPack.failed', 'error'], { type: 'error', content: '[toast.supportPack.failed]' }],
  ['a plain text', ['Disk is full'], { type: 'info', content: 'Disk is full' }],
  [
    'values, which the toast does not keep',
    ['toast.autoUpdate.downloading', 'info', { id: 'update', persistent: true, values: { version: '2.1.0' } }],
    { id: 'update', type: 'info', content: '[toast.autoUpdate.downloading 2.1.0]', persistent: true },
  ],
  [
    'a link',
    ['x', 'success', { url: 'https://a.example', urlText: 'toast.link.learnMore' }],
    { type: 'success', content: 'x', url: 'https://a.example', urlText: '[toast.link.learnMore]' },
  ],
  ['an unknown kind', ['x', 'clearToasts'], undefined],
])('the main process shows %s', (_, request, shown) => {
  showMainProcessToast(t, ...request)
  // The queue adds a toast only in a deferred callback, so it is still empty before this.
  vi.advanceTimersByTime(1)
  const [first] = toastQueue.current()
  // Generated ids vary with the queue's counter, so the actual id is copied unless the case names
  // one. For undefined, the queue must be empty.
  expect(first).toEqual(shown && { id: first?.id, ...shown })
})
