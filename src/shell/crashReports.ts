import { isCrashReportingEnabled, version } from './environment.ts'
import { log } from './log.ts'

const address = process.env.CRASH_REPORT_ADDRESS
const UPDATER_NOISE = 'Application Support/Caches/com.orvelle.tessary-updater'

/** Tells the makers of a failure, when the build names an address for that. */
export function reportCrash(message: string, extra: Record<string, unknown> = {}): void {
  if (!isCrashReportingEnabled || !address || message.includes(UPDATER_NOISE)) return
  const body = JSON.stringify({ environment: 'production', release: version, level: 'error', message, extra })
  fetch(address, { method: 'POST', headers: { 'content-type': 'application/json' }, body }).catch(error =>
    log.warn('The crash report could not be sent', error),
  )
}
