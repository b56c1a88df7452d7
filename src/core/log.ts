import type {} from '../shell/api.ts'

type Log = Window['tessaryApi']['log']

/** Writes to the application log, or to the console where there is no main process. Never log secrets. */
export const log: Log = {
  info: (...line) => sink().info(...line),
  warn: (...line) => sink().warn(...line),
  error: (...line) => sink().error(...line),
}

const sink = (): Log => globalThis.tessaryApi?.log ?? console

/** `send` sends crash reports and is set when they are enabled. `context` returns what the store adds to each. */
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
