import { dequal } from 'dequal'

interface Request<Key, Value> {
  key: Key
  answer: Promise<Value | null>
  settle: (value: Value | null) => void
}

/**
 * Has a few things loaded at a time, in the order in which they were asked for. Equal keys load once, and the last results
 * are remembered: `remembered` of them. What fails gives null, and is loaded again at the next request.
 */
export function createKeyedRequestQueue<Key, Value>(
  load: (key: Key) => Promise<Value | null | undefined>,
  { atOnce, remembered }: { atOnce: number; remembered: number },
) {
  const results: { key: Key; value: Value }[] = []
  const running: Request<Key, Value>[] = []
  let waiting: Request<Key, Value>[] = []

  const getCached = (key: Key): Value | null => results.find(result => dequal(result.key, key))?.value ?? null

  async function run(request: Request<Key, Value>): Promise<void> {
    running.push(request)
    const value = (await load(request.key).catch(() => null)) ?? null
    if (value !== null) results.push({ key: request.key, value })
    if (results.length > remembered) results.shift()
    running.splice(running.indexOf(request), 1)
    if (waiting.length) void run(waiting.shift()!)
    request.settle(value)
  }

  return {
    getCached,

    /** null also for what has been cancelled. */
    request(key: Key): Promise<Value | null> {
      const known = getCached(key)
      if (known !== null) return Promise.resolve(known)
      const same = [...running, ...waiting].find(request => dequal(request.key, key))
      if (same) return same.answer
      const { promise: answer, resolve: settle } = Promise.withResolvers<Value | null>()
      const request = { key, answer, settle }
      if (running.length < atOnce) void run(request)
      else waiting.push(request)
      return answer
    },

    /** Drops what has not begun. A load that has goes on, and is remembered. */
    cancel(isUnwanted: (key: Key) => boolean): void {
      const dropped = waiting.filter(({ key }) => isUnwanted(key))
      waiting = waiting.filter(request => !dropped.includes(request))
      for (const { settle } of dropped) settle(null)
    },
  }
}
