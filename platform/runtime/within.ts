const TICK_MS = 250

export class TookTooLong extends Error {}

/**
 * Rejects when the work takes longer. Only time in which this process runs counts: after a sleep of the computer every
 * clock has run out, though nobody had a chance to answer.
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
