import { beforeEach, expect, test, vi } from 'vitest'
import type { PageLink } from '../../../platform/runtime/types.ts'
import type { TessaryApi } from '../api.ts'
import { bridgeScript } from './script.ts'

type Listener = (event: object, ...args: unknown[]) => void
const listeners = new Map<string, Set<Listener>>()
const sent: unknown[][] = []
const link: PageLink = {
  send: (...message) => sent.push(message),
  invoke: async () => [],
  ask: () => false,
  on: (channel, listener) => listeners.set(channel, (listeners.get(channel) ?? new Set()).add(listener)),
  off: (channel, listener) => listeners.get(channel)?.delete(listener),
  pathOf: () => '',
  onUnusedKey: () => {},
}
const say = (channel: string, ...args: unknown[]) =>
  [...(listeners.get(channel) ?? [])].forEach(listener => void listener({}, ...args))
let api: TessaryApi

beforeEach(() => {
  listeners.clear()
  sent.length = 0
  const define = vi.spyOn(Object, 'defineProperty').mockImplementation((target, name, { value }) => {
    if (name === 'tessaryApi') api = value
    return target
  })
  // biome-ignore lint/security/noGlobalEval: the bridge is sent to the page as text and must work in that form
  globalThis.eval(
    bridgeScript({
      environment: {} as never,
      windowsPaths: false,
      computerName: '',
      currentOsUsername: null,
      prototypeName: '</script>',
    }),
  )(link)
  define.mockRestore()
})

test('only listed messages pass, each in its own direction', () => {
  const messages = api.messages as unknown as { send: Function; on: Function }
  messages.send('restart-app')
  messages.send('transfer-files', [])
  messages.send('log-out')
  messages.on('purge-database', () => {})
  messages.on('log-out', () => {})
  expect([sent, [...listeners.keys()]]).toEqual([[['restart-app']], ['log-out']])
})

test('a listener can be removed by its key, even when the page passes another function', () => {
  const heard: unknown[] = []
  api.messages.on('create-project', (_, path) => heard.push(path), 'mount 1')
  api.messages.once('create-project', (_, path) => heard.push(`once ${path}`), 'mount 2')
  say('create-project', 'a')
  say('create-project', 'b')
  api.messages.removeListener('create-project', () => {}, 'mount 1')
  say('create-project', 'c')
  expect(heard).toEqual(['a', 'once a', 'b'])
})

test('two transfers receive only their own progress and cancel only themselves', async () => {
  const progress: string[] = []
  const cancels: (() => void)[] = []
  const transfer = (name: string) =>
    api.fileSystem.transferFiles([], 'copy', {
      onProgress: ({ count }) => progress.push(`${name} ${count}`),
      subscribeToAbort: cancel => cancels.push(cancel),
    })
  const both = Promise.all([transfer('first'), transfer('second')])
  const [first, second] = [...listeners.keys()]
  say(second!, { count: 1 })
  cancels[0]!()
  await both
  expect([progress, sent]).toEqual([['second 1'], [[first]]])
  expect([...listeners.values()].every(set => !set.size)).toBe(true)
})
