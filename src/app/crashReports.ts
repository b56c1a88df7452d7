import { crashReports, log, reportError } from '../core/log.ts'

/** Not an error: the browser postpones a measurement to the next frame. */
const HARMLESS = 'ResizeObserver loop'
const LARGEST = 20_000

/** Sends errors of the page to the developers through the main process, which removes secrets. */
export function watchForFailures(): void {
  if (tessaryApi.environment.areCrashesReported)
    crashReports.send = (error, details) =>
      tessaryApi.messages.send('report-crash', error instanceof Error ? String(error) : JSON.stringify(error), {
        ...(abridge(details) as Record<string, unknown>),
        ...(error instanceof Error && { stack: error.stack }),
      })
  const note = (error: unknown) => {
    if (String(error).includes(HARMLESS)) return
    log.error('The page has failed', error instanceof Error ? error.stack : String(error))
    reportError(error)
  }
  addEventListener('error', ({ error, message }) => note(error ?? message))
  addEventListener('unhandledrejection', ({ reason }) => note(reason))
}

/** Shortens long lists and deep records until at most `room` values are left. */
function abridge(value: unknown, room = LARGEST): unknown {
  if (typeof value !== 'object' || value === null) return value
  const kept = Object.entries(value).slice(0, room)
  const share = Math.floor((room - kept.length) / kept.length)
  const parts = kept.map(([key, part]) => [key, abridge(part, share)] as const)
  return Array.isArray(value) ? parts.map(([, part]) => part) : Object.fromEntries(parts)
}
