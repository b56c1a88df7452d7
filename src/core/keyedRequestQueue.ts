import { dequal } from 'dequal'

interface Request<Key, Value, Extra> {
  key: Key
  /** The views that wait for it. */
  tags: Set<string>
  extra: Extra
  answer: Promise<Value | null>
  settle: (value: Value | null) => void
}

/** The queue keeps this one object up to date for as long as it lives. */
interface QueueStatus {
  anyQueuedOrInflight: boolean
  /** Set while there is anything to wait for. */
  allRequestsFinishedPromise?: Promise<void>
}

/**
 * Makes a queue that loads at most `atOnce` things at a time, in the order in which they were requested. Equal keys
 * load once, and the last `remembered` results are kept. A failed load gives null, and is tried again at the next
 * request.
 */
export function createKeyedRequestQueue<Key, Value, Extra extends unknown[] = []>(
  load: (key: Key, ...extra: Extra) => Promise<Value | null | undefined>,
  { atOnce, remembered }: { atOnce: number; remembered: number },
) {
  const results: { key: Key; value: Value }[] = []
  const running: Request<Key, Value, Extra>[] = []
  let waiting: Request<Key, Value, Extra>[] = []
  const status: QueueStatus = { anyQueuedOrInflight: false }
  let finish = () => {}

  const getCached = (key: Key): Value | null => results.find(result => dequal(result.key, key))?.value ?? null

  async function run(request: Request<Key, Value, Extra>): Promise<void> {
    running.push(request)
    const value = (await load(request.key, ...request.extra).catch(() => null)) ?? null
    if (value !== null) results.push({ key: request.key, value })
    if (results.length > remembered) results.shift()
    running.splice(running.indexOf(request), 1)
    if (waiting.length) void run(waiting.shift()!)
    request.settle(value)
    noteStatus()
  }

  function noteStatus(): void {
    const isBusy = running.length > 0 // nothing waits while there is room
    if (isBusy === status.anyQueuedOrInflight) return
    status.anyQueuedOrInflight = isBusy
    if (isBusy) status.allRequestsFinishedPromise = new Promise(resolve => (finish = resolve))
    else {
      delete status.allRequestsFinishedPromise
      finish()
    }
  }

  return {
    status,
    getCached,

    /**
     * Resolves with null also when the request was cancelled. `extra` goes to the loader and does not distinguish
     * requests.
     */
    request(key: Key, tag?: string, ...extra: Extra): Promise<Value | null> {
      const known = getCached(key)
      if (known !== null) return Promise.resolve(known)
      const same = [...running, ...waiting].find(request => dequal(request.key, key))
      if (tag) same?.tags.add(tag)
      if (same) return same.answer
      const { promise: answer, resolve: settle } = Promise.withResolvers<Value | null>()
      const request = { key, tags: new Set(tag && [tag]), extra, answer, settle }
      if (running.length < atOnce) void run(request)
      else waiting.push(request)
      noteStatus()
      return answer
    },

    /**
     * Drops requests that have not begun, and returns whether there were any. A load that has begun goes on, and its
     * result is kept.
     */
    cancel(isUnwanted: (key: Key, tags: Set<string>) => boolean): boolean {
      const dropped = waiting.filter(({ key, tags }) => isUnwanted(key, tags))
      waiting = waiting.filter(request => !dropped.includes(request))
      for (const { settle } of dropped) settle(null)
      return dropped.length > 0
    },
  }
}
