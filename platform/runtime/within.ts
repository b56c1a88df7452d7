const TICK_MS = 250

export class TookTooLong extends Error {}

/**
 * Rejects when the work takes longer than the limit. Only time in which this process runs counts. Otherwise, every
 * limit would be exceeded after the computer wakes up, although nothing had a chance to answer.
 */
export async function within<Value>(limitMs: number, work: Promise<Value>, message: string): Promise<Value> {
  const { promise: late, reject } = Promise.withResolvers<never>()
  let ticks = Math.ceil(limitMs / TICK_MS)
  const clock = setInterval(() => --ticks === 0 && reject(new TookTooLong(message)), TICK_MS)
  try {
    return await Promise.race([work, late])
  } finally {
    clearInterval(clock)
  }
}
