/*
 * Checks how persisted values are read, cached and written, with a map in place of the browser's
 * local storage. The two spies count reads and writes, and each test starts with an empty map and
 * fresh counts.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import {
  persistedFlag,
  persistedJson,
  persistedList,
  persistedNullableFlag,
  persistedNumber,
  persistedText,
} from './persistedValue.ts'

const texts = new Map<string, string>()
const storage = {
  getItem: vi.fn((key: string) => texts.get(key) ?? null),
  setItem: vi.fn((key: string, text: string) => void texts.set(key, text)),
  removeItem: (key: string) => texts.delete(key),
}
beforeEach(() => {
  texts.clear()
  // The values in the table below are created before this runs. That works because
  // `persistedValue` touches `localStorage` only when one of its methods is called.
  vi.stubGlobal('localStorage', storage)
  vi.clearAllMocks()
})

test.each([
  ['absent flag', persistedFlag('k'), null, false],
  ['the text "false"', persistedFlag('k'), 'false', false],
  ['undecided flag', persistedNullableFlag('k'), null, null],
  ['number', persistedNumber('k', 1500), '20', 20],
  ['no number', persistedNumber('k', 1500), 'many', 1500],
  ['text', persistedText('k'), 'null', 'null'],
  ['damaged record', persistedJson('k', { a: 1 }), '{"a":', { a: 1 }],
  ['no list', persistedList('k'), '{}', []],
])('reads %s', (_, value, text, expected) => {
  // Null leaves the key out, so that `getItem` returns null.
  if (text !== null) texts.set('k', text)
  expect(value.get()).toEqual(expected)
})

test('storage is read once, and written when the value changes', () => {
  const value = persistedJson('k', { a: 1 })
  const first = value.get()
  expect(value.get()).toBe(first)
  // The cached reference itself comes back, so `set` returns before it writes.
  value.set(first)
  expect([storage.getItem.mock.calls.length, storage.setItem.mock.calls.length]).toEqual([1, 0])
  // An equal copy is another reference and is written: values are compared by identity.
  value.set({ ...first })
  expect(texts.get('k')).toBe('{"a":1}')
})

test('a default can be stored for people to tune', () => {
  expect(persistedNumber('k', 1500).prime().get()).toBe(1500)
  expect(texts.get('k')).toBe('1500')
})

test('full storage keeps the value for this run', () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  // Only the first write throws. `set` fills the cache before it writes, so `get` still returns
  // the new text.
  storage.setItem.mockImplementationOnce(() => {
    throw new Error('full')
  })
  const value = persistedText('k')
  value.set('new')
  expect(value.get()).toBe('new')
})
