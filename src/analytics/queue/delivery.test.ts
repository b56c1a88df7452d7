/*
 * Runs the real queue, delivery and socket against a local cloud and checks what arrives in its
 * database. An event goes from `queue.add` through storage to the delivery, which sends it over
 * the socket. All tests share these objects and the database, so each looks only at what came
 * after its own start, and their order matters.
 */
import 'fake-indexeddb/auto'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { startCloudForPage } from '../../clients/cloud/testing.ts'
import type { QueuedCommand } from './storage.ts'

let cloud: Awaited<ReturnType<typeof startCloudForPage>>
let queue: import('./queue.ts').EventQueue
let socket: import('../eventsSocket.ts').EventsSocket
let tokens: typeof import('../../clients/signIn/tokens.ts')['authTokenStore']
let storage: typeof import('./storage.ts')['queueStorage']

beforeAll(async () => {
  cloud = await startCloudForPage()
  const token = await cloud.signUp({ email: 'anna@example.com', password: 'sheep over hedges' })
  tokens = (await import('../../clients/signIn/tokens.ts')).authTokenStore
  await tokens.tessaryTokenReceived(token)
  const { EventsSocket } = await import('../eventsSocket.ts')
  const { Delivery } = await import('./delivery.ts')
  const { EventQueue } = await import('./queue.ts')
  storage = (await import('./storage.ts')).queueStorage
  // The queue, socket and delivery refer to each other. The callbacks may name `delivery` before
  // its declaration because they run only later, after the socket opens or an event is stored.
  queue = new EventQueue(() => void delivery.wake())
  socket = new EventsSocket(isAgain => void delivery.resume(isAgain))
  const delivery = new Delivery(queue, {
    get isReady() {
      return socket.isReady
    },
    deliver: command => socket.deliver(command),
    complete: command => command,
  })
  socket.open()
})
// Ends the trouble that an earlier test asked for.
beforeEach(() => cloud.trouble({}))
afterAll(() => cloud.end())

const report = (...topics: string[]) => {
  for (const topic of topics) queue.add(commandOf(topic))
}
/**
 * Each event needs its own id, because the socket recognises the answer to an event by it.
 */
const commandOf = (topic: string, data: object = {}): QueuedCommand => ({
  cmd: 'publish_event',
  event: { id: crypto.randomUUID(), topic, data: { ...data }, occurred_at: 0, vsn: 4 },
})

/**
 * Returns the events in the cloud in their order of arrival. The refused event is left out, because it comes again at
 * its own time.
 */
function arrived(): string[] {
  const db = new DatabaseSync(join(cloud.dataFolder, 'cloud.db'), { readOnly: true })
  const rows = db.prepare('SELECT event FROM events ORDER BY place').all() as { event: string }[]
  db.close()
  return rows.map(({ event }) => JSON.parse(event).topic).filter(topic => topic !== 'refused')
}
const numbered = (name: string, count: number) => Array.from({ length: count }, (_, at) => `${name} ${at}`)

test('all events arrive once, in their order, and leave the queue', async () => {
  // 120 events take three readings, of 50, 50 and 20, so the order is also checked across their
  // borders.
  const topics = numbered('kept', 120)
  report(...topics)
  await expect.poll(arrived).toEqual(topics)
  // Delivered records are removed only when the next reading begins, so the storage empties a
  // little after the last arrival.
  await expect.poll(() => storage.readAfter(-1, 1)).toEqual([])
  expect(queue.isEmpty).toBe(true)
})

test('an event that the cloud always refuses does not block the others, and is not sent without pause', async () => {
  const warned = vi.spyOn(tessaryApi.log, 'warn')
  cloud.trouble({ refusedTopic: 'refused' })
  const before = arrived().length
  const first = numbered('beside', 60)
  const later = numbered('after', 60)
  report('refused', ...first)
  await expect.poll(() => arrived().slice(before)).toEqual(first)
  // The first refusal moves the event behind the others; the second makes it wait `retryDelay(1)`,
  // 10 s. The later events pass within that time, so the count of warnings stays at 2.
  await expect.poll(() => warned.mock.calls.length).toBe(2)
  report(...later)
  await expect.poll(() => arrived().slice(before)).toEqual([...first, ...later])
  expect(warned).toHaveBeenCalledTimes(2)
})

test('an expired token is renewed, and sending goes on', async () => {
  const before = arrived().length
  // The token fetched now has expired at once. The trouble ends before the retry, so the next
  // renewal brings a usable one.
  cloud.trouble({ tokenLifetimeSeconds: 0 })
  await tokens.refreshTokens()
  cloud.trouble({})
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  socket.renew()
  // The timer must exist before the clock is moved, or advancing by 10 s would fire nothing.
  await expect.poll(() => vi.getTimerCount()).toBeGreaterThan(0)
  vi.advanceTimersByTime(10_000)
  vi.useRealTimers()
  report('after a week')
  await expect.poll(() => arrived().slice(before)).toContain('after a week') // events refused above may come now
})

test('an event that cannot be stored does not affect the others', async () => {
  const before = arrived().length
  // IndexedDB cannot clone a function. Both events are added within the gathering time, so they
  // reach the storage in the same batch.
  queue.add(commandOf('a function is no data', { broken() {} }))
  report('one that is sound')
  await expect.poll(() => arrived().slice(before)).toEqual(['one that is sound'])
})

test('a full storage loses events, but never disturbs the code that reports them', async () => {
  const add = vi.spyOn(storage, 'add').mockRejectedValue(new DOMException('No room', 'QuotaExceededError'))
  report('lost')
  await queue.flush()
  // After the failure `add` returns early for 60 s, so none of these is even gathered. The queue
  // is shared: a test placed after this one would lose its events too.
  report(...numbered('lost too', 500))
  await queue.flush()
  expect(add, 'it is left alone for a while').toHaveBeenCalledTimes(1)
})
