import type {} from '../shell/api.ts'

type Log = Window['tessaryApi']['log']

/** Lines of the application log; in the console where no main process listens. Never log what is secret. */
export const log: Log = {
  info: (...line) => sink().info(...line),
  warn: (...line) => sink().warn(...line),
  error: (...line) => sink().error(...line),
}

const sink = (): Log => globalThis.tessaryApi?.log ?? console

/** Where crash reports go, set when crash reporting is enabled, and what the store adds to each. */
export const crashReports: {
  send?: (error: unknown, details: Record<string, unknown>) => void
  context?: () => Record<string, unknown>
} = {}

export function reportError(error: unknown, details?: Record<string, unknown>): void {
  try {
    crashReports.send?.(error, { ...crashReports.context?.(), ...details })
  } catch (failure) {
    log.warn('A crash report could not be sent', String(failure))
  }
}
