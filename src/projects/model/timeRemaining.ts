export type TimeRemaining =
  | { id: 'common.timeRemaining.lessThanMinute' }
  | { id: 'common.timeRemaining.minutes'; values: { minutes: number } }
  | { id: 'common.timeRemaining.hoursMinutes'; values: { hours: number; minutes: number } }

interface Pace {
  /** Milliseconds per image; null while unknown. */
  average: number | null
  /** How many images were measured. */
  ticks: number
}

/** Returns the time left for the remaining images as a text, or null while too little is known. */
export function timeRemainingMessage(
  { average, ticks }: Pace,
  remaining: number,
  percent: number,
  { minTicks = 25, minPercent = 3 } = {},
): TimeRemaining | null {
  if (average === null || ticks < minTicks || percent < minPercent || percent === 100) return null
  const seconds = Math.round((average * remaining) / 1000)
  if (seconds < 1) return null
  if (seconds < 60) return { id: 'common.timeRemaining.lessThanMinute' }
  const exact = Math.round(seconds / 60)
  const minutes = ticks < 100 ? Math.ceil(exact / 5) * 5 : exact
  if (minutes < 60) return { id: 'common.timeRemaining.minutes', values: { minutes } }
  return { id: 'common.timeRemaining.hoursMinutes', values: { hours: Math.floor(minutes / 60), minutes: minutes % 60 } }
}
