import { readdir, readFile, rm } from 'node:fs/promises'
import path from 'node:path'
import { isCrashReportingEnabled, version } from '../environment.ts'
import { runtime } from '../runtime.ts'
import { log } from './log.ts'
import { redactSecrets } from './redact.ts'

/** The addresses for error reports and for dumps of browser crashes. Without them, nothing is sent. */
const { CRASH_REPORT_ADDRESS, CRASH_DUMP_ADDRESS } = process.env
const UPDATER_NOISE = 'Application Support/Caches/com.orvelle.tessary-updater'

export const areCrashesReported = isCrashReportingEnabled && !!CRASH_REPORT_ADDRESS

export function reportCrash(message: string, extra: Record<string, unknown> = {}): void {
  if (!areCrashesReported || message.includes(UPDATER_NOISE)) return
  const report = { environment: 'production', release: version, level: 'error', message, extra }
  post(CRASH_REPORT_ADDRESS!, 'application/json', JSON.stringify(report, withoutSecrets)).catch(error =>
    log.warn('A crash report could not be sent', error),
  )
}

export function crashDumpFolder(): string | undefined {
  return isCrashReportingEnabled && CRASH_DUMP_ADDRESS ? path.join(runtime.path('userData'), 'crashes') : undefined
}

/** Sends the crash dumps of earlier runs. Those that cannot be sent stay for the next start. */
export async function sendCrashDumps(): Promise<void> {
  const folder = crashDumpFolder()
  if (!folder) return
  const pending = path.join(folder, 'pending')
  for (const name of await readdir(pending).catch(() => [])) {
    if (!name.endsWith('.dmp')) continue
    const file = path.join(pending, name)
    const form = new FormData()
    form.set('_companyName', 'Orvelle')
    form.set('_productName', 'Orvelle Tessary')
    form.set('_version', version)
    form.set('upload_file_minidump', new Blob([await readFile(file)]), name)
    await post(CRASH_DUMP_ADDRESS!, undefined, form)
    await rm(file)
  }
}

const withoutSecrets = (_: string, value: unknown) => (typeof value === 'string' ? redactSecrets(value) : value)

async function post(address: string, type: string | undefined, body: BodyInit): Promise<void> {
  const { ok, status } = await fetch(address, { method: 'POST', headers: type ? { 'content-type': type } : {}, body })
  if (!ok) throw new Error(`The report was refused with ${status}`)
}
