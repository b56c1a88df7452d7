const DAY = 86_400_000
const texts = new Map<number, string>()

/** Returns the date as "DD/MM/YYYY". Capture times are in the camera's own time, so they are always read as UTC. */
export function dateTextOf(captureTimestamp: number | undefined): string | undefined {
  if (!Number.isFinite(captureTimestamp)) return undefined
  const day = Math.floor(captureTimestamp! / DAY)
  let text = texts.get(day)
  if (text === undefined) {
    text = new Date(day * DAY).toISOString().slice(0, 10).split('-').reverse().join('/')
    texts.set(day, text)
  }
  return text
}

export const byDate = (a: string, b: string): number => (reversed(a) < reversed(b) ? -1 : 1)
const reversed = (date: string) => date.split('/').reverse().join('/')
