/*
 * Tests the queue with loads that are settled by hand, so that order and limits show without
 * timers. `begun` records which loads started and in what order. The last test uses a loader that
 * answers by itself, to follow tags, extra arguments and the status.
 */
import { expect, test, vi } from 'vitest'
import { createKeyedRequestQueue } from './keyedRequestQueue.ts'

/** Makes a queue whose loads end when the test says so. */
function queue(options: { atOnce: number; remembered: number }) {
  const begun: string[] = []
  const ends = new Map<string, PromiseWithResolvers<string | null>>()
  const load = ({ id }: { id: string }) => {
    begun.push(id)
    ends.set(id, Promise.withResolvers())
    return ends.get(id)!.promise
  }
  const { request, getCached, cancel } = createKeyedRequestQueue(load, options)
  const ask = (id: string) => request({ id })
  // The id must have begun loading, or there is nothing to settle. Asking again joins the running
  // request, so the wait ends after the queue has taken the result and started the next load.
  const end = async (id: string, value: string | null | Error = `picture ${id}`) => {
    if (value instanceof Error) ends.get(id)!.reject(value)
    else ends.get(id)!.resolve(value)
    await ask(id)
  }
  return { begun, ask, end, cancel, getCached: (id: string) => getCached({ id }) }
}

test('equal keys load once, a few at a time and in turn', async () => {
  const { begun, ask, end } = queue({ atOnce: 2, remembered: 9 })
  const answers = Promise.all(['a', 'a', 'b', 'c', 'a', 'c', 'd'].map(ask))
  expect(begun).toEqual(['a', 'b'])
  await end('b')
  expect(begun).toEqual(['a', 'b', 'c'])
  for (const id of ['a', 'c', 'd']) await end(id)
  expect(await answers).toEqual(['a', 'a', 'b', 'c', 'a', 'c', 'd'].map(id => `picture ${id}`))
})

// With room for two results, e pushes out c. The null of a and the error of b are never stored, so
// a loads a second time at the end, while e comes from memory.
test('the last results are remembered; a failure is not, and does not block the queue', async () => {
  const { begun, ask, end, getCached } = queue({ atOnce: 1, remembered: 2 })
  const [refused, broken] = [ask('a'), ask('b')]
  await end('a', null)
  await end('b', new Error('The engine ended'))
  expect(await Promise.all([refused, broken])).toEqual([null, null])
  for (const id of ['c', 'd', 'e']) {
    void ask(id)
    await end(id)
  }
  expect(['a', 'c', 'd', 'e'].map(getCached)).toEqual([null, null, 'picture d', 'picture e'])
  await ask('e')
  void ask('a')
  expect(begun).toEqual(['a', 'b', 'c', 'd', 'e', 'a'])
})

test('waiting requests can be dropped, running ones go on', async () => {
  const { begun, ask, end, cancel, getCached } = queue({ atOnce: 1, remembered: 9 })
  const answers = ['a', 'b', 'c'].map(ask)
  // The test matches a and b, but a is already running and goes on. Only b is dropped, and c moves
  // up.
  cancel(({ id }) => id !== 'c')
  expect(await answers[1]).toBeNull()
  await end('a')
  expect([begun, getCached('a')]).toEqual([['a', 'c'], 'picture a'])
})

test('a request of two views is dropped only when neither waits any more, and the queue falls quiet', async () => {
  const load = vi.fn(async (id: string, link: string) => `${id} by ${link}`)
  const { request, cancel, status } = createKeyedRequestQueue(load, { atOnce: 1, remembered: 0 })
  const first = request('a', 'strip', 'mail')
  const second = [request('b', 'strip', 'mail'), request('b', 'grid', 'mail')]
  // Deletes the view's tag and drops the request only if that emptied the set. The first call
  // leaves grid waiting for b, the second drops b, and the third finds nothing in the queue.
  const leave = (view: string) => cancel((_, tags) => tags.delete(view) && !tags.size)
  expect([leave('strip'), leave('grid'), leave('grid')]).toEqual([false, true, false])
  expect(await second[1]).toBeNull()
  expect(status.anyQueuedOrInflight).toBe(true)
  // The promise exists only while the queue is busy, so it is read before a has finished.
  await status.allRequestsFinishedPromise
  expect(await first).toBe('a by mail')
  expect([status.anyQueuedOrInflight, load.mock.calls.length]).toEqual([false, 1])
})
