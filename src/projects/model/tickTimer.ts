/** Measures the pace of events, one for each image. */
export function createTickTimer(window = 20) {
  let ticks = 0
  let first = 0
  /** The average interval since the first tick, noted at each of the last ticks. The mean of these changes slowly. */
  let averages: number[] = []
  return {
    notifyTick(): void {
      const now = Date.now()
      if (ticks === 0) first = now
      else averages = [...averages, (now - first) / ticks].slice(-(window + 1))
      ticks++
    },
    clearAllTicks(): void {
      ticks = 0
      averages = []
    },
    /** Returns milliseconds, or null before the second tick. */
    getAverageTimeBetweenTicks: (): number | null =>
      averages.length ? averages.reduce((sum, average) => sum + average, 0) / averages.length : null,
    getTicks: (): number => ticks,
  }
}
export type TickTimer = ReturnType<typeof createTickTimer>
